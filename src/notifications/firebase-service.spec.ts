/*
 * Runs the notification services against a simulated document store. Signing in registers three
 * queries with `TestStore`, and the tests then play the cloud by sending answers or failures to a
 * query by its name. The effects are collected in `kept` and `unread`, which listen from before
 * the sign-in. An answer for a query that isn't registered is dropped silently, so a test must
 * wait for `authenicateUser` before it sends one.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { provideIonicAngular } from '@ionic/angular/provide';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { expectInConsole } from '../core/console.testing';
import type { MerchantRecord } from '../core/session/merchant-record';
import { SessionEvents } from '../core/session/session-events';
import { eventually } from '../core/timing/eventually.testing';
import {
  type DocumentFields,
  type DocumentQuery,
  DocumentStore,
  type LiveAnswer,
  type StoredDocument,
} from '../platform/clouds/document-store';
import { FirebaseService } from './firebase-service';
import { InventoryNotificationService } from './inventory-notification-service';

/** Simulates the document store in the cloud. The test decides when the store sends documents to its subscribers. */
class TestStore {
  /**
   * Holds the callbacks of the running queries. Stopping a query removes its entry, so the size
   * tells how many are still listening.
   */
  readonly live = new Map<string, { answer: (answer: LiveAnswer) => void; fail: (error: unknown) => void }>();
  readonly added: unknown[] = [];
  readonly signOut = vi.fn(() => Promise.resolve());
  signIn = (_token: string) => Promise.resolve();
  get = vi.fn((_query: DocumentQuery) => Promise.resolve([notification('older', 10)]));
  /**
   * `push` returns the new length, so the first added document gets the ID "1".
   */
  add = (_collection: string, data: unknown) => Promise.resolve(String(this.added.push(data)));
  update = vi.fn((_collection: string, _id: string, _data: DocumentFields) => Promise.resolve());

  bind(): Partial<DocumentStore> {
    return {
      // Looks up `signIn` at the time of the call, because some tests replace it after `bind` has
      // run.
      signIn: (token) => this.signIn(token),
      signOut: this.signOut,
      // The error has no code, so the service continues without offline storage and logs nothing.
      enableOfflinePersistence: () => Promise.reject(new Error('Not in this browser.')),
      get: this.get,
      add: this.add,
      update: this.update,
      subscribe: ({ collection, where }, answer, fail) => {
        // Both notification queries use the same collection. They are told apart by their first
        // condition, which must therefore remain the one on `s`.
        const name = where[0]?.value === true ? 'silent' : collection;
        this.live.set(name, { answer, fail });
        return () => this.live.delete(name);
      },
    };
  }

  answer(name: string, ...documents: StoredDocument[]): void {
    // `isFromCloud` makes an empty answer final: only then does the service store a first marker
    // for the user.
    this.live.get(name)?.answer({ documents, added: documents, isFromCloud: true });
  }
}

const minutesAgo = (minutes: number) => new Date(Date.now() - minutes * 60_000);
const notification = (id: string, age: number): StoredDocument => ({
  id,
  data: { s: false, src: 'Inventory', t: 'Expiry', create: minutesAgo(age) },
});
const merchant = {
  id: 3,
  email: 'a@example.com',
  schemaName: 'demo',
  'custom:firebase_token': 'token',
} as MerchantRecord;

describe('receives the notifications of the signed-in user from the cloud', () => {
  let cloud: TestStore;
  let service: FirebaseService;
  let kept: string[];
  let unread: number;

  beforeEach(() => {
    cloud = new TestStore();
    TestBed.configureTestingModule({
      providers: [
        provideHttpClient(),
        provideHttpClientTesting(),
        provideIonicAngular(),
        { provide: DocumentStore, useValue: cloud.bind() },
      ],
    });
    service = TestBed.inject(FirebaseService);
    const notifications = TestBed.inject(InventoryNotificationService);
    notifications.getNotifications({ silent: false }).subscribe((list) => (kept = list.map(({ id }) => id)));
    notifications.getNewNotificationsCount().subscribe((count) => (unread = count));
  });

  it('a new notification appears at the top of the list and raises the number of unread notifications', async () => {
    await service.authenicateUser(merchant);
    cloud.answer('users');
    expect(cloud.added).toEqual([{ uid: '3', mid: 'demo', n_last_read: expect.any(Date) as Date }]);
    const marker = { uid: '3', mid: 'demo', n_last_read: minutesAgo(3) };
    cloud.answer('users', { id: 'marker', data: marker });

    const old = notification('b', 5);
    cloud.answer('notifications', notification('a', 1), old);
    // Only "a" is newer than the marker: it is 1 minute old, the marker 3 and "b" 5.
    expect([kept, unread]).toEqual([['a', 'b'], 1]);
    cloud.answer('notifications', notification('b', 0));
    expect([kept, unread]).toEqual([['b', 'a'], 2]);

    await service.loadNextNotifications({ id: 'marker', ...marker });
    // The next page starts after the document that was received last, which is the updated "b",
    // not the oldest one in the list.
    expect(cloud.get.mock.lastCall?.[0].startAfter?.id).toBe('b');
    expect(kept).toEqual(['older', 'b', 'a']);
  });

  it('a notification that the user has read doesn’t count as new again if the device’s clock is slow', async () => {
    await service.authenicateUser(merchant);
    cloud.answer('users', { id: 'marker', data: { n_last_read: minutesAgo(3) } });
    // A negative age puts the notification 5 minutes into the future, as a slow device clock would
    // see it.
    const fiveMinutesAhead = -5;
    cloud.answer('notifications', notification('a', fiveMinutesAhead));
    expect(unread).toBe(1);

    await service.updateNotificationRead();
    const [, id = '', data = {}] = cloud.update.mock.lastCall ?? [];
    // The service has already set the count to 0 itself. Sending the stored time back makes it
    // count again, and the result stays 0 only because that time is 1 ms later than the
    // notification.
    cloud.answer('users', { id, data });
    expect(unread).toBe(0);
  });

  it('after a sign-out, the app no longer shows the user’s notifications', async () => {
    await service.authenicateUser(merchant);
    cloud.answer('notifications', notification('a', 1));
    TestBed.inject(SessionEvents).signedOut.next();
    expect([kept, unread, cloud.live.size, service.getFirebaseUserInfo()]).toEqual([[], 0, 0, undefined]);
    expect(cloud.signOut).toHaveBeenCalledOnce();
  });

  it('if another user signs in before the notifications are loaded, loads only those of the new user', async () => {
    const signIns: [token: string, answer: () => void][] = [];
    cloud.signIn = (token) => new Promise((resolve) => signIns.push([token, resolve]));
    const signIn = async (token: string) => {
      const done = service.authenicateUser({ ...merchant, 'custom:firebase_token': token });
      // Lets the pending promise steps run, so that the service gets as far as it can before the
      // test continues.
      await new Promise((resolve) => setTimeout(resolve));
      // The promise is wrapped in an object, because an async function that returned it directly
      // would wait for the sign-in to finish.
      return { done };
    };
    const left = await signIn('left');
    TestBed.inject(SessionEvents).signedOut.next();
    const next = await signIn('next');

    signIns[0]?.[1]();
    await left.done;
    // No query had started when the user left, so the sign-out itself didn't reach the cloud. The
    // one call comes from the late sign-in, which finds that its user is gone.
    expect([cloud.live.size, cloud.signOut.mock.calls.length]).toEqual([0, 1]);
    await eventually(() => expect(signIns.map(([token]) => token)).toEqual(['left', 'next']));
    signIns[1]?.[1]();
    await next.done;
    // The second sign-in had to wait for the first, so the earlier cloud sign-out can't end the
    // new user's session.
    expect([cloud.live.size, cloud.signOut.mock.calls.length]).toEqual([3, 1]);
  });

  it('if loading the notifications fails, signs in with a new token and loads them again', async () => {
    expectInConsole('FIREBASE ERROR');
    const signIn = vi.spyOn(cloud, 'signIn');
    const heard: (boolean | undefined)[] = [];
    TestBed.inject(InventoryNotificationService)
      .getNotifications({ silent: true, onlyNew: true })
      .subscribe(([latest]) => latest && heard.push(latest.isHistory));
    await service.authenicateUser(merchant);
    const silent = (id: string) => ({ id, data: { ...notification(id, 1).data, s: true } });
    cloud.answer('silent', silent('a'));
    cloud.answer('silent', silent('b'));
    // The first answer after a sign-in counts as history, later ones as new.
    expect(heard).toEqual([true, false]);

    cloud.live.get('silent')?.fail(new Error('unauthenticated'));
    // The second failure must not cause another renewal. `expectOne` below would fail if there
    // were two requests.
    cloud.live.get('notifications')?.fail(new Error('unauthenticated'));
    // Going online renews the sign-in at once, instead of after the pause of at least some
    // seconds.
    window.dispatchEvent(new Event('online'));
    const renewed = { ...merchant, 'custom:firebase_token': 'renewed' };
    TestBed.inject(HttpTestingController).expectOne('/api/merchants?email=a@example.com').flush(renewed);
    await eventually(() => expect(signIn.mock.calls).toEqual([['token'], ['renewed']]));
    // Failed queries stay in `live` until the renewal stops them. Because the new sign-in has been
    // seen by now, these 3 are the new queries.
    await eventually(() => expect(cloud.live.size).toBe(3));
    cloud.answer('silent', silent('b'));
    // "b" is history this time, because the new query starts with its own `isHistory`.
    expect(heard).toEqual([true, false, true]);
  });
});
