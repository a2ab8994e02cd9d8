/*
 * Tests how the service books, loses and gives back a register, with a faked back end and a `Map`
 * in place of the secure storage. Each test starts with register 7 chosen and user 3 signed in.
 * Some tests hold a request open, change something meanwhile and answer only then, because the
 * order of answers and events decides the outcome.
 */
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
    // Without a user, `releaseRegisterSession` would return before it sends anything.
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

  // A booking reads the token and the user from storage before it sends, so its request doesn't
  // appear at once; `waitFor` repeats `expectOne` until it does. `expectOne` also takes the
  // request off the list of open ones, so the next call finds the next booking.
  const sent = (method: string) => vi.waitFor(() => server.expectOne({ method, url: path }));

  function announce(token: string, registerId?: number): void {
    // An announcement without a register counts for whichever register is chosen here.
    const data = { token, ...(registerId === undefined ? {} : { registerId }) };
    TestBed.inject(InventoryNotificationService).setSilentNotifications([
      {
        id: token,
        s: true,
        // This device's clock is far ahead.
        create: new Date(0),
        oid: [],
        src: 'Pos',
        t: 'ActiveRegisterSession',
        m: { d: data },
      },
    ]);
  }

  // `asked` is the answer to the second booking that an announcement sets off: `true`, `false` or
  // the status 503. Rows without it expect no second booking, because the announcement is about
  // register 8 or carries this device's own token.
  it.each([
    { name: 'another device took the register', announced: ['other', 7], asked: false, isLost: true },
    { name: 'the announcement names no register', announced: ['other'], asked: false, isLost: true },
    { name: 'who has the register can’t be learned', announced: ['other', 7], asked: 503, isLost: true },
    { name: 'this device took the register back since', announced: ['other', 7], asked: true, isLost: false },
    { name: 'another register moved', announced: ['other', 8], isLost: false },
    { name: 'this device took the register', announced: ['own', 7], isLost: false },
  ] as const)('$name: lost is $isLost', async ({ announced: [token, registerId], asked, isLost }) => {
    session.checkInactiveStatus();
    (await sent('PUT')).flush(true);
    // The own token is random, so the test has to ask the service for it.
    announce(token === 'own' ? await session.initial() : token, registerId);
    if (asked === 503) (await sent('PUT')).flush(null, { status: asked, statusText: 'No' });
    else if (asked !== undefined) (await sent('PUT')).flush(asked);
    await vi.waitFor(() => expect(session.isScreenInUse()).toBe(isLost));

    // Only a register that this device still holds is given back.
    await session.releaseRegisterSession();
    expect(server.match({ method: 'DELETE', url: path })).toHaveLength(isLost ? 0 : 1);
    // Fails if a request is left over, such as a second booking in the rows without `asked`.
    server.verify();
  });

  it('doesn’t lock the register to which the cashier has gone on', async () => {
    const booking = session.bookRegisterSession(false, false);
    const answer = await sent('PUT');
    const check = session.checkRegisterStatus();
    // Both requests for register 7 are still open when the cashier changes to 8. The late `false`
    // must not lock register 8, and the late `Closed` must not remove it as the chosen register.
    localStorage.setItem('registerId', '8');
    answer.flush(false);
    server.expectOne('/api/pos/registers/7').flush({ status: 'Closed' });
    await Promise.all([booking, check]);
    expect([session.isScreenInUse(), session.getRegisterByID()]).toEqual([false, 8]);
  });

  it('gives back at sign-out what a booking under way still gets', async () => {
    void session.bookRegisterSession(false, false);
    const answer = await sent('PUT');
    // The booking has no answer yet, so no register is held. The release waits for the answer, at
    // most two seconds, then finds register 7 held and sends the DELETE.
    const release = session.releaseRegisterSession();
    answer.flush(true);
    await release;
    server.expectOne({ method: 'DELETE', url: path });
  });

  // No booking has been answered before, so a 503 locks the screen. A 401 only tells that the
  // sign-in has expired, so the signal keeps its initial `false`.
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
