import { HttpClient } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import { BehaviorSubject, combineLatest, filter, firstValueFrom, skip } from 'rxjs';
import { OnlineOfflineService } from '../core/connection/online-offline-service';
import { answerOf } from '../core/http/answer-of';
import { inBackground } from '../core/http/back-end-request';
import { isDefined } from '../core/is-defined';
import type { MerchantRecord } from '../core/session/merchant-record';
import { SessionEvents } from '../core/session/session-events';
import { RetryDelay } from '../core/timing/retry-delay';
import {
  type DocumentQuery,
  DocumentStore,
  type LiveAnswer,
  type StoredDocument,
} from '../platform/clouds/document-store';
import { InventoryNotificationService } from './inventory-notification-service';
import { asNotification, type FirebaseUserMarker, type NotificationRecord } from './notification-types';

/**
 * The maximum number of notifications that one query returns. `limit` is for notifications that the user sees, and
 * `silentLimit` for those that only the app reads.
 */
const limit = 20;
const silentLimit = 5;
const windowDays = 30;

const [FIRST_PAUSE_MS, MAX_PAUSE_MS] = [5_000, 5 * 60_000];

const persistenceRefusals: Readonly<Record<string, string>> = {
  'failed-precondition': 'Silent error: Open in multiple tabs',
  unimplemented: 'Silent error: Firestore persistence is not available on this browser.',
};

/** Selects the notifications to load, for example the 20 newest ones from this month. */
interface HistoryQuery {
  readonly from: Date;
  readonly to: Date;
  /**
   * The application whose notifications are loaded, such as "Inventory". If `undefined`, the notifications of all
   * applications are loaded.
   */
  readonly source?: string;
  readonly direction: 'asc' | 'desc';
  readonly startAfter: StoredDocument | undefined;
  readonly limit: number;
}

/**
 * Reads and writes the data that the cloud stores for the signed-in user: the notifications, the time when the user
 * last read them, and whether the merchant has activated card payments. Errors are logged, but not shown to the user.
 * After an error, this service signs in to the cloud again, because the previous sign-in may have expired.
 */
@Service()
export class FirebaseService {
  private readonly http = inject(HttpClient);
  private readonly store = inject(DocumentStore);
  private readonly notifications = inject(InventoryNotificationService);

  private persistence: Promise<void> | undefined;
  /**
   * Resolves when the latest sign-in to Firebase has finished. The sign-ins run one after the other, because only one
   * user can be signed in to Firebase at a time.
   */
  private signingIn: Promise<void> = Promise.resolve();
  /**
   * The user who is signed in to the app, or `undefined` after a sign-out. This user may not be signed in to Firebase
   * yet, because that sign-in takes longer.
   */
  private signedIn: MerchantRecord | undefined;
  /**
   * The user who is signed in to Firebase. This is `undefined` until the sign-in has succeeded, because Firebase
   * refuses all queries before that.
   */
  private readonly userWithAccess = new BehaviorSubject<MerchantRecord | undefined>(undefined);
  private stopQueries: (() => void)[] = [];
  private firebaseUser: FirebaseUserMarker | undefined;
  /** The last notification that was loaded. The next page starts after this notification. */
  private cursor: StoredDocument | undefined;
  private needsNewSignIn = false;
  private readonly pause = new RetryDelay(FIRST_PAUSE_MS, MAX_PAUSE_MS);

  constructor() {
    inject(OnlineOfflineService)
      .connectionChanged.pipe(skip(1), filter(Boolean))
      .subscribe(() => void this.renew());
    inject(SessionEvents).signedOut.subscribe(() => this.unregisterListener());
    combineLatest([this.notifications.getNotifications({}), this.notifications.getFirebaseUser()]).subscribe(
      ([received]) => this.countNewNotifications(received),
    );
  }

  async authenicateUser(record: MerchantRecord | undefined): Promise<void> {
    if (!record) return;
    this.endQueries();
    this.needsNewSignIn = false;
    this.signedIn = record;
    await (this.signingIn = this.signingIn.then(() => this.start(record)));
  }

  /** Stops all queries, forgets the user and signs out of the cloud. */
  unregisterListener(): void {
    const wasListening = this.stopQueries.length > 0;
    this.endQueries();
    this.signedIn = undefined;
    this.firebaseUser = undefined;
    this.cursor = undefined;
    if (wasListening) this.store.signOut().catch((error: unknown) => console.error('firebase err', error));
  }

  /** @deprecated This app doesn't use it. Kept for other apps that share this code. */
  getFirebaseUserInfo(): FirebaseUserMarker | undefined {
    return this.firebaseUser;
  }

  /**
   * Loads the time when the user last read the notifications, and loads it again whenever it changes in the cloud. If
   * the cloud hasn't stored a time for this user yet, stores the current time.
   */
  initUserDataFromFirestore(userId: number, schemaName: string): void {
    const owner = { uid: String(userId), mid: schemaName };
    const log = (error: unknown) => console.error('FIREBASE DOC snapshot err', error);
    let isAdded = false;
    const query: DocumentQuery = {
      collection: 'users',
      where: [
        { field: 'mid', op: '==', value: owner.mid },
        { field: 'uid', op: '==', value: owner.uid },
      ],
      limit: 1,
    };
    this.listen(query, log, ({ documents: [marker], isFromCloud }) => {
      if (marker) {
        this.firebaseUser = { id: marker.id, ...marker.data } as FirebaseUserMarker;
        this.notifications.setFirebaseUser(this.firebaseUser);
      } else if (isFromCloud && !isAdded) {
        isAdded = true;
        this.store.add('users', { n_last_read: new Date(), ...owner }).catch(log);
      }
    });
  }

  initializeNotificationsListener({ schemaName, id }: MerchantRecord): void {
    this.listen(notificationQuery(false, schemaName, id, limit), logFailure, ({ added }) =>
      this.notifications.setNotifications(added.map((document) => this.formatNotification(document))),
    );
  }

  initializeSilentNotificationsListener({ schemaName, id }: MerchantRecord): void {
    let isHistory = true;
    this.listen(
      notificationQuery(true, schemaName, id, silentLimit),
      logFailure,
      ({ added, isFromCloud }) => {
        this.notifications.setSilentNotifications(
          added.map((document) => ({ ...this.formatNotification(document), isHistory })),
        );
        if (isFromCloud) isHistory = false;
      },
    );
  }

  formatNotification(document: StoredDocument): NotificationRecord {
    this.cursor = document;
    return asNotification(document);
  }

  /**
   * Loads the next page of notifications, which starts after the last loaded one.
   * @deprecated This app doesn't use it. Kept for other apps that share this code.
   */
  async loadNextNotifications({ mid, uid }: FirebaseUserMarker): Promise<void> {
    const { signedIn, cursor } = this;
    try {
      if (!cursor)
        throw new Error('The next page can’t be loaded, because no notification has been loaded yet.');
      const page = await this.store.get({ ...notificationQuery(false, mid, uid, limit), startAfter: cursor });
      if (this.signedIn !== signedIn) return;
      this.notifications.setNotifications(page.map((document) => this.formatNotification(document)));
    } catch (error) {
      logFailure(error);
    }
  }

  /**
   * Loads a page of old notifications, beginning with the one after `startAfter`. If the user isn't signed in to
   * Firebase yet, waits for the sign-in first.
   */
  async getHistory(wanted: HistoryQuery): Promise<readonly StoredDocument[]> {
    const { from, to, source, direction, startAfter, limit: count } = wanted;
    const { schemaName, id } = await answerOf(this.userWithAccess.pipe(filter(isDefined)));
    const query: DocumentQuery = {
      collection: 'notifications',
      where: [
        { field: 's', op: '==', value: false },
        { field: 'oid', op: 'array-contains-any', value: addresseesOf(schemaName, id) },
        { field: 'create', op: '>=', value: from },
        { field: 'create', op: '<=', value: to },
        ...(source === undefined ? [] : [{ field: 'src', op: '==' as const, value: source }]),
      ],
      orderBy: { field: 'create', direction },
      limit: count,
      ...(startAfter && { startAfter }),
    };
    return answerOf(this.store.get(query));
  }

  /**
   * Counts the notifications that have arrived since the user last read them. If there are any, the dashboard shows a
   * dot on the bell.
   */
  countNewNotifications(list: readonly NotificationRecord[]): void {
    const lastRead = this.firebaseUser?.n_last_read;
    const unread = lastRead ? list.filter(({ create }) => create && create >= lastRead) : [];
    this.notifications.setNewNotificationsCount(unread.length);
  }

  /** Marks all notifications up to now as read. */
  async updateNotificationRead(): Promise<void> {
    if (!this.firebaseUser) return;
    try {
      const received = await firstValueFrom(this.notifications.getNotifications({}));
      // If the device's clock is slow, the notifications that the user has just read can be newer than the device's
      // current time. So store a time that is later than all of these notifications.
      const justAfterEach = received.map(({ create }) => (create?.getTime() ?? 0) + 1);
      const n_last_read = new Date(Math.max(Date.now(), ...justAfterEach));
      await this.store.update('users', this.firebaseUser.id, { n_last_read });
      this.notifications.setNewNotificationsCount(0);
    } catch (error) {
      console.error('FIREBASE DOC update err', error);
    }
  }

  async addNearpayActivation(schemaName: string): Promise<void> {
    await this.signingIn;
    await this.store.add('velmoPayActive', { isVelmoPayActive: true, mid: schemaName });
  }

  async getNearpayActivation(schemaName: string): Promise<boolean> {
    await this.signingIn;
    const found = await this.store.get({
      collection: 'velmoPayActive',
      where: [{ field: 'mid', op: '==', value: schemaName }],
      limit: 1,
    });
    return found.length > 0;
  }

  private async start(record: MerchantRecord): Promise<void> {
    await (this.persistence ??= this.keepDocuments());
    const token = record['custom:firebase_token'];
    if (!token) {
      console.error('firebase err', 'The merchant record has no token for the document store.');
      return;
    }
    try {
      if (this.signedIn !== record) return;
      await this.store.signIn(token);
      if (this.signedIn !== record) {
        // The user signed out of the app while the sign-in to the cloud was still running. So sign out of the cloud,
        // too.
        await this.store.signOut();
        return;
      }
      this.userWithAccess.next(record);
      this.initUserDataFromFirestore(record.id, record.schemaName);
      this.initializeNotificationsListener(record);
      this.initializeSilentNotificationsListener(record);
    } catch (error) {
      console.error('firebase err', error);
      this.renewLater(record);
    }
  }

  private renewLater(record: MerchantRecord | undefined): void {
    if (this.needsNewSignIn || this.signedIn !== record) return;
    this.needsNewSignIn = true;
    this.pause.schedule(() => void this.renew());
  }

  /**
   * Signs in to the cloud with a new token, because each token is valid for only one hour. The back end sends the token
   * together with the user's data, so this method loads that data again.
   */
  private async renew(): Promise<void> {
    const record = this.signedIn;
    if (!record || !this.needsNewSignIn) return;
    this.needsNewSignIn = false;
    try {
      const request = this.http.get<MerchantRecord>('/api/merchants', {
        params: { email: record.email },
        context: inBackground(),
      });
      const fresh = await answerOf(request);
      if (this.signedIn === record) await this.authenicateUser(fresh);
    } catch (error) {
      console.error('firebase err', error);
      this.renewLater(record);
    }
  }

  private async keepDocuments(): Promise<void> {
    try {
      await this.store.enableOfflinePersistence();
    } catch (error) {
      const message = persistenceRefusals[(error as { code?: string }).code ?? ''];
      if (message) console.log(message);
    }
  }

  private listen(
    query: DocumentQuery,
    log: (error: unknown) => void,
    onAnswer: (answer: LiveAnswer) => void,
  ): void {
    const record = this.signedIn;
    const onError = (error: unknown) => {
      log(error);
      this.renewLater(record);
    };
    this.stopQueries.push(this.store.subscribe(query, onAnswer, onError));
  }

  private endQueries(): void {
    this.userWithAccess.next(undefined);
    for (const stop of this.stopQueries) stop();
    this.stopQueries = [];
  }
}

/** Creates a query for the newest notifications of the last 30 days that are addressed to this user. */
function notificationQuery(
  silent: boolean,
  tenant: string,
  userId: number | string,
  count: number,
): DocumentQuery {
  const from = new Date();
  from.setDate(from.getDate() - windowDays);
  return {
    collection: 'notifications',
    where: [
      { field: 's', op: '==', value: silent },
      { field: 'create', op: '>=', value: from },
      { field: 'oid', op: 'array-contains-any', value: addresseesOf(tenant, userId) },
    ],
    orderBy: { field: 'create', direction: 'desc' },
    limit: count,
  };
}

/**
 * Returns the addresses at which this user receives notifications. There is one address for the user, one for the whole
 * merchant, and "null" for messages to everybody.
 */
function addresseesOf(tenant: string, userId: number | string): readonly string[] {
  return [`${tenant}-${userId}`, tenant, 'null'];
}

function logFailure(error: unknown): void {
  console.error('FIREBASE ERROR', { error });
}
