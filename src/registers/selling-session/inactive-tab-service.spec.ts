import { provideHttpClient } from '@angular/common/http';
import {
  HttpTestingController,
  provideHttpClientTesting,
  type TestRequest,
} from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { provideRouter, Router } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { provideIonicAngular } from '@ionic/angular/provide';
import { provideTranslateService } from '@ngx-translate/core';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { expectInConsole } from '../../core/console.testing';
import { PaymentUnderWay } from '../../core/session/payment-under-way';
import { SessionEvents } from '../../core/session/session-events';
import { SecureStorageService } from '../../core/storage/secure-storage-service';
import { SecureKey } from '../../core/storage/storage-keys';
import { eventually } from '../../core/timing/eventually.testing';
import { InventoryNotificationService } from '../../notifications/inventory-notification-service';
import { AppState } from '../../platform/device/app-state';
import { Network } from '../../platform/device/network';
import { InactiveTabService } from './inactive-tab-service';

/**
 * The user ID matches the signed-in user set up in `beforeEach`. With another ID, the service
 * would refuse the register before trying to book it.
 */
const open = { status: 'Opened', openedByUserId: 3 };

describe('InactiveTabService', () => {
  let session: InactiveTabService;
  let server: HttpTestingController;
  let toForeground: () => void;
  const secrets = new Map<string, string>();
  const navigateRoot = vi.fn(() => Promise.resolve(true));

  beforeEach(() => {
    // `setInterval` stays real, so advancing the fake clock doesn't trigger the service's
    // five-minute check and add requests that a test doesn't expect.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
    // The result must be `true`: after `false`, the service keeps the register and tries again
    // later. The reset is needed because one test below replaces the implementation.
    navigateRoot.mockReset().mockResolvedValue(true);
    localStorage.clear();
    // Must be stored before the service is created, because the service derives its first state
    // from it: "unknown" with a register, "no register" without one.
    localStorage.setItem('registerId', '7');
    secrets.clear();
    secrets.set(SecureKey.user, '{"id":3}');
    const secureStorage = {
      getItem: (key: string) => Promise.resolve(secrets.get(key) ?? null),
      setItem: (key: string, value: string) => Promise.resolve(void secrets.set(key, value)),
    };
    // Keeps the callback that the app registers, so that a test can report a return to the
    // foreground by calling `toForeground`.
    const appState = { onChange: (tell: (isActive: boolean) => void) => (toForeground = () => tell(true)) };
    TestBed.configureTestingModule({
      providers: [
        provideHttpClient(),
        provideHttpClientTesting(),
        provideIonicAngular(),
        provideRouter([
          { path: 'classic-sell', children: [] },
          { path: 'close-register', children: [] },
        ]),
        provideTranslateService(),
        { provide: NavController, useValue: { navigateRoot } },
        { provide: AppState, useValue: appState },
        { provide: Network, useValue: {} },
        { provide: SecureStorageService, useValue: secureStorage },
      ],
    });
    session = TestBed.inject(InactiveTabService);
    server = TestBed.inject(HttpTestingController);
  });

  afterEach(() => vi.useRealTimers());

  // The service reads storage and the user before it sends anything, so the request may not exist
  // yet and the lookup is repeated. A request found here no longer counts as open for
  // `server.verify()`.
  const sent = (method: string, url: string): Promise<TestRequest> =>
    eventually(() => server.expectOne({ method, url }));
  const booking = (registerId = 7) => sent('PUT', `/api/pos-service/registers/${registerId}/selling-session`);

  /**
   * Answers the app's next request to use the register on this device. `answered` is `true` to allow it, `false` to
   * refuse it, or "none" to make the request fail.
   */
  async function answer(answered: boolean | 'none'): Promise<TestRequest['request']> {
    // The service reads the register first and books it only if it is open for this user, so the
    // two requests must be answered in this order.
    (await sent('GET', '/api/pos/registers/7')).flush(open);
    const request = await booking();
    if (answered === 'none') {
      expectInConsole('The app could not check who is selling on the register.');
      request.flush(null, { status: 503, statusText: 'No' });
    } else {
      request.flush(answered);
    }
    // Lets the service process the response, so that the caller sees the updated state.
    await vi.advanceTimersByTimeAsync(0);
    return request.request;
  }

  // A row without `answered` expects no request at all. An announcement without a register ID
  // counts for the current register, 7. With no answer, a new announcement locks the page after
  // two seconds, but an old one starts no such timer.
  it.each([
    { name: 'another device took the register', announced: ['other', 7], answered: false, isLocked: true },
    { name: 'an announcement names no register', announced: ['other'], answered: false, isLocked: true },
    { name: 'the back end doesn’t answer', announced: ['other', 7], answered: 'none', isLocked: true },
    { name: 'the announcement is old', announced: ['other', 7, true], answered: 'none', isLocked: false },
    { name: 'this device has the register again', announced: ['other', 7], answered: true, isLocked: false },
    { name: 'another register is announced', announced: ['other', 8], isLocked: false },
    { name: 'this device took the register', announced: ['own', 7], isLocked: false },
  ] as const)('when $name, the sell page is locked: $isLocked', async ({ announced, answered, isLocked }) => {
    // The service adopts a stored token as its own, so an announcement with the token "own" comes
    // from this device and is ignored.
    secrets.set(SecureKey.sellingSessionToken, 'own');
    const [token, registerId, isHistory] = announced;
    const d = { token, ...(registerId === undefined ? {} : { registerId }) };
    // Simulate a notification that another device is using the register. The date is wrong on purpose (1970), to check
    // that the service works even if the clocks of the devices differ.
    const record = { id: '1', s: true, create: new Date(0), oid: [], src: 'Pos', t: 'ActiveRegisterSession' };
    TestBed.inject(InventoryNotificationService).setSilentNotifications([{ ...record, isHistory, m: { d } }]);
    if (answered !== undefined) await answer(answered);
    // Exactly the time after which an unconfirmed announcement locks the page. It is shorter than
    // the first retry pause of 5 seconds, so no repeated request is open when `verify` runs.
    await vi.advanceTimersByTimeAsync(2_000);
    expect(session.isScreenInUse()).toBe(isLocked);
    server.verify();
  });

  it('if the back end can’t say whether this device may sell on the register, asks again after 5 seconds', async () => {
    session.checkInactiveStatus();
    await answer('none');
    expect(session.isScreenInUse()).toBe(false);
    await vi.advanceTimersByTimeAsync(5_000);
    await answer(false);
    expect(session.isScreenInUse()).toBe(true);
    // The refusal schedules no retry, so something else has to prompt the next question. Here it
    // is the return to the foreground.
    toForeground();
    await answer(true);
    expect(session.isScreenInUse()).toBe(false);
  });

  it('a cashier who moves the register to this device can sell at once, even if the back end doesn’t answer', async () => {
    session.checkInactiveStatus();
    await answer(false);
    // Not awaited, because the promise settles only after the requests answered on the next line.
    void session.bookRegisterSession(true, false);
    expect((await answer('none')).body).toMatchObject({ forceBooking: true });
    expect(session.isScreenInUse()).toBe(false);
    await vi.advanceTimersByTimeAsync(5_000);
    // The retry is a normal check without force. Otherwise, it could take the register back from a
    // device that has claimed it in the meantime.
    expect((await answer(false)).body).toMatchObject({ forceBooking: false });
    expect(session.isScreenInUse()).toBe(true);
  });

  it.each([
    ['closed', { status: 'Closed' }],
    ['switched off', { status: 'Inactive' }],
    ['opened by another user', { status: 'Opened', openedByUserId: 4 }],
    ['deleted', null],
  ])(
    'if the register is %s during a payment, leaves the sell page after the payment',
    async (_, register) => {
      // The sell page needs a register, so a refusal makes the service navigate away. On the start
      // page, it would just forget the register.
      await TestBed.inject(Router).navigateByUrl('/classic-sell');
      const end = TestBed.inject(PaymentUnderWay).begin();
      // Answers only the read request, because an unusable register is refused before any booking.
      const tell = async () => {
        const request = await sent('GET', '/api/pos/registers/7');
        request.flush(register, register ? {} : { status: 404, statusText: 'Gone' });
      };
      session.checkInactiveStatus();
      await tell();
      await vi.advanceTimersByTimeAsync(0);
      expect(navigateRoot).not.toHaveBeenCalled();

      // Captures the stored register at the moment of navigation. It must still be 7, because a
      // sell page must not stay open without a register.
      const registerAtLeaving = new Promise((resolve) =>
        navigateRoot.mockImplementation(() => {
          resolve(localStorage.getItem('registerId'));
          return Promise.resolve(true);
        }),
      );
      // The service doesn't act on the refusal it got during the payment. It asks again once the
      // payment is over, which is why a second answer follows.
      end();
      await tell();
      expect(await registerAtLeaving).toBe('7');
      await eventually(() => expect(localStorage.getItem('registerId')).toBeNull());
      expect(navigateRoot).toHaveBeenCalledExactlyOnceWith('/select-location-register', { replaceUrl: true });
    },
  );

  // No navigation has taken place, so the URL is still "/", which is usable without a register.
  it('if the register has been closed, the app leaves the current page only if that page needs a register', async () => {
    session.checkInactiveStatus();
    (await sent('GET', '/api/pos/registers/7')).flush({ status: 'Closed' });
    await eventually(() => expect(localStorage.getItem('registerId')).toBeNull());
    expect(navigateRoot).not.toHaveBeenCalled();
  });

  // "/close-register" stays usable while another device sells, but it can't work without a
  // register, so the service checks for it separately.
  it.each(['/classic-sell', '/close-register'])(
    'if another tab has closed the register, leaves the page %s as soon as this tab is visible again',
    async (page) => {
      await TestBed.inject(Router).navigateByUrl(page);
      // Tabs share local storage, so this looks like a closure in another tab. The service still
      // remembers having a register and leaves without asking the back end.
      localStorage.removeItem('registerId');
      toForeground();
      await eventually(() =>
        expect(navigateRoot).toHaveBeenCalledExactlyOnceWith('/select-location-register', {
          replaceUrl: true,
        }),
      );
    },
  );

  it.each([true, false])(
    'after a change of the register, releases the previous one only if this device had booked it (booked: %s)',
    async (has) => {
      session.checkInactiveStatus();
      await answer(true);
      session.checkInactiveStatus();
      // This read is left unanswered, so that it is still running when the register changes.
      const late = await sent('GET', '/api/pos/registers/7');
      // `changeRegister` expects the new ID to be stored already. It compares 7 with the stored 8
      // and therefore releases 7.
      localStorage.setItem('registerId', '8');
      session.changeRegister(7);
      (await booking(8)).flush(true);
      // Before a release, the service tries to book the old register without force. If that is
      // refused, another device has it, and no DELETE may follow.
      (await booking(7)).flush(has);
      if (has) (await sent('DELETE', '/api/pos-service/registers/7/selling-session')).flush(true);
      // The answer belongs to an outdated question. The service must not book register 7 because
      // of it, and `verify` would find such a request.
      late.flush(open);
      await vi.advanceTimersByTimeAsync(0);
      server.verify();
      expect([session.isScreenInUse(), session.getRegisterByID()]).toEqual([false, 8]);
    },
  );

  it('after a sign-out, keeps the token that identifies the device until the back end has released the register', async () => {
    const token = await session.initial();
    TestBed.inject(SessionEvents).signedOut.next();
    secrets.clear();
    expect(await session.initial()).toBe(token);
    expect(secrets.get(SecureKey.sellingSessionToken)).toBe(token);
    // Clearing the storage also removed the user, whose ID is needed for the booking and the
    // release.
    secrets.set(SecureKey.user, '{"id":3}');

    // The order matters: the unanswered round must leave the token in place, so that the second
    // round can show it being replaced.
    for (const isAnswered of [false, true]) {
      // The sign-out removed the register. Without one, the release would succeed at once and send
      // no request.
      localStorage.setItem('registerId', '7');
      const released = session.releaseRegisterSession();
      (await booking()).flush(true);
      const release = await sent('DELETE', '/api/pos-service/registers/7/selling-session');
      // Passes the two-second limit for a release, after which the service gives up waiting and
      // reports `false`.
      if (isAnswered) release.flush(true);
      else await vi.advanceTimersByTimeAsync(2_000);
      expect(await released).toBe(isAnswered);
      // Removes the stored copy, so that the next line shows whether the service still holds the
      // token in memory. Otherwise, it would read the old token back even after a successful
      // release.
      secrets.delete(SecureKey.sellingSessionToken);
      expect((await session.initial()) === token).toBe(!isAnswered);
    }
  });
});
