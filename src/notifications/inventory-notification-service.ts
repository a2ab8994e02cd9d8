import { inject, Service } from '@angular/core';
import { BehaviorSubject, map, type Observable } from 'rxjs';
import { SessionEvents } from '../core/session/session-events';
import type { FirebaseUserMarker, NotificationQuery, NotificationRecord } from './notification-types';

type Notifications = readonly NotificationRecord[];

/**
 * Notifications arrive in batches. `all` contains all notifications since the sign-in, with the newest batch first.
 * `latest` contains only the newest batch.
 */
type Received = readonly [all: Notifications, latest: Notifications];

const nothing: Received = [[], []];

/**
 * Publishes the notifications that the signed-in user has received from Firebase. New subscribers immediately get the
 * notifications that have already arrived.
 */
@Service()
export class InventoryNotificationService {
  private readonly notifications$ = new BehaviorSubject(nothing);
  private readonly silentNotifications$ = new BehaviorSubject(nothing);
  private readonly firebaseUser$ = new BehaviorSubject<FirebaseUserMarker | undefined>(undefined);
  private readonly newNotificationCount$ = new BehaviorSubject(0);

  constructor() {
    inject(SessionEvents).signedOut.subscribe(() => {
      this.notifications$.next(nothing);
      this.silentNotifications$.next(nothing);
      this.firebaseUser$.next(undefined);
      this.newNotificationCount$.next(0);
    });
  }

  getNotifications(query: NotificationQuery): Observable<Notifications> {
    const received = query.silent ? this.silentNotifications$ : this.notifications$;
    return received.pipe(map(([all, latest]) => this.filterNotifications(all, latest, query)));
  }

  filterNotifications(all: Notifications, latest: Notifications, query: NotificationQuery): Notifications {
    const { silent, onlyNew, source, type, fromDate } = query;
    return (onlyNew ? latest : all).filter(
      ({ s, src, t, create }) =>
        (silent === undefined || s === silent) &&
        (!source || src === source) &&
        (!type || t === type) &&
        (!fromDate || (create !== undefined && create >= fromDate)),
    );
  }

  setNotifications(batch: Notifications): void {
    this.notifications$.next(merge(this.notifications$.value, batch));
  }

  setSilentNotifications(batch: Notifications): void {
    this.silentNotifications$.next(merge(this.silentNotifications$.value, batch));
  }

  getFirebaseUser(): Observable<FirebaseUserMarker | undefined> {
    return this.firebaseUser$.asObservable();
  }

  setFirebaseUser(marker: FirebaseUserMarker): void {
    this.firebaseUser$.next(marker);
  }

  getNewNotificationsCount(): Observable<number> {
    return this.newNotificationCount$.asObservable();
  }

  setNewNotificationsCount(count: number): void {
    this.newNotificationCount$.next(count);
  }
}

/**
 * Puts newly arrived notifications in front of the older ones. If a notification arrives again, its older copy is
 * removed.
 */
function merge([all]: Received, batch: Notifications): Received {
  const ids = new Set(batch.map(({ id }) => id));
  return [[...batch, ...all.filter(({ id }) => !ids.has(id))], batch];
}
