import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { provideIonicAngular } from '@ionic/angular/provide';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { SecureStorageService } from '../../core/secure-storage-service';
import { SecureKey } from '../../core/storage-keys';
import { InventoryNotificationService } from '../../dashboard/notifications/inventory-notification-service';
import { InactiveTabService } from './inactive-tab-service';

const path = '/api/pos-service/registers/7/selling-session';

describe('InactiveTabService', () => {
  let session: InactiveTabService;
  let server: HttpTestingController;

  beforeEach(() => {
    localStorage.clear();
    localStorage.setItem('registerId', '7');
    const secrets = new Map<string, string>([[SecureKey.user, '{"id":3}']]);
    const secureStorage = {
      getItem: (key: string) => Promise.resolve(secrets.get(key) ?? null),
      setItem: (key: string, value: string) => Promise.resolve(void secrets.set(key, value)),
    };
    TestBed.configureTestingModule({
      providers: [
        provideHttpClient(),
        provideHttpClientTesting(),
        provideIonicAngular(),
        { provide: SecureStorageService, useValue: secureStorage },
      ],
    });
    session = TestBed.inject(InactiveTabService);
    server = TestBed.inject(HttpTestingController);
  });

  const sent = (method: string) => vi.waitFor(() => server.expectOne({ method, url: path }));

  function announce(token: string, registerId?: number): void {
    const data = { token, ...(registerId === undefined ? {} : { registerId }) };
    TestBed.inject(InventoryNotificationService).setSilentNotifications([
      {
        id: token,
        s: true,
        create: new Date(),
        oid: [],
        src: 'Pos',
        t: 'ActiveRegisterSession',
        m: { d: data },
      },
    ]);
  }

  it.each([
    { name: 'another device took the register', announced: ['other', 7], isLost: true },
    { name: 'the announcement names no register', announced: ['other'], isLost: true },
    { name: 'another register moved', announced: ['other', 8], isLost: false },
    { name: 'this device took the register', announced: ['own', 7], isLost: false },
  ] as const)('$name: lost is $isLost', async ({ announced: [token, registerId], isLost }) => {
    await session.checkInactiveStatus();
    (await sent('PUT')).flush(true);
    await new Promise((resolve) => setTimeout(resolve));
    announce(token === 'own' ? await session.initial() : token, registerId);
    expect(session.isScreenInUse()).toBe(isLost);

    // Only a register that this device still holds is given back.
    await session.releaseRegisterSession();
    expect(server.match({ method: 'DELETE', url: path })).toHaveLength(isLost ? 0 : 1);
  });

  it.each([
    [503, true],
    [401, false],
  ])('a first booking that fails with %d counts as sold on elsewhere: %s', async (status, isInUse) => {
    const booking = session.bookRegisterSession(false, false);
    (await sent('PUT')).flush(null, { status, statusText: 'No' });
    await booking;
    expect(session.isScreenInUse()).toBe(isInUse);
  });
});
