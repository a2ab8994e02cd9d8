import { HttpClient } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import { BehaviorSubject, combineLatest, filter, skip } from 'rxjs';
import { GrowingPause } from '../core/timing/growing-pause';
import { answerOf } from '../core/http/answer-of';
import { inBackground } from '../core/http/back-end-request';
import { isDefined } from '../core/is-defined';
import type { MerchantRecord } from '../core/session/merchant-record';
import { SessionEvents } from '../core/session/session-events';
import { OnlineOfflineService } from '../core/connection/online-offline-service';
import {
  type DocumentQuery,
  DocumentStore,
  type LiveAnswer,
  type StoredDocument,
} from '../platform/clouds/document-store';
import { InventoryNotificationService } from './inventory-notification-service';
import { asNotification, type FirebaseUserMarker, type NotificationRecord } from './notification-types';

/** Notifications in a page, and in the first answer of the live query. */
const limit = 20;
const silentLimit = 5;
const windowDays = 30;

const [FIRST_PAUSE_MS, LONGEST_PAUSE_MS] = [5_000, 5 * 60_000];

const persistenceRefusals: Readonly<Record<string, string>> = {
  'failed-precondition': 'Silent error: Open in multiple tabs',
  unimplemented: 'Silent error: Firestore persistence is not available on this browser.',
};

/** A part of everything that a user was told. */
interface HistoryQuery {
  readonly from: Date;
  readonly to: Date;
  /** every one when missing */
  readonly source?: string;
  readonly direction: 'asc' | 'desc';
  readonly startAfter: StoredDocument | undefined;
  readonly limit: number;
}

/**
 * Connects the signed-in user with the cloud's document store: notifications, the note of when they were
 * last read, and whether the merchant's card payments are active. Its failures are logged and never shown;
 * after one it signs in anew.
 */
@Service()
export class FirebaseService {
  private readonly http = inject(HttpClient);
  private readonly store = inject(DocumentStore);
  private readonly notifications = inject(InventoryNotificationService);

  private persistence: Promise<void> | undefined;
  /** Sign-ins go one after the other: the store belongs to whoever signed in to it last. */
  private signingIn: Promise<void> = Promise.resolve();
  /** Whom the running queries belong to. */
  private signedIn: MerchantRecord | undefined;
  /** The same user, once the store lets them read. */
  private readonly reader = new BehaviorSubject<MerchantRecord | undefined>(undefined);
  private stopQueries: (() => void)[] = [];
  private firebaseUser: FirebaseUserMarker | undefined;
  /** The document formatted last: the next page begins behind it. */
  private cursor: StoredDocument | undefined;
  private isBroken = false;
  private readonly pause = new GrowingPause(FIRST_PAUSE_MS, LONGEST_PAUSE_MS);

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
    this.isBroken = false;
    this.signedIn = record;
    await (this.signingIn = this.signingIn.then(() => this.start(record)));
  }

  /** Ends what `authenicateUser` started. */
  unregisterListener(): void {
    const wasListening = this.stopQueries.length > 0;
    this.endQueries();
    this.signedIn = undefined;
    this.firebaseUser = undefined;
    this.cursor = undefined;
    if (wasListening) this.store.signOut().catch((error: unknown) => console.error('firebase err', error));
  }

  getFirebaseUserInfo(): FirebaseUserMarker | undefined {
    return this.firebaseUser;
  }

  /** Follows the user's read marker; a user without one gets it. */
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

  /** Fetches the page behind the notification formatted last. */
  async loadNextNotifications({ mid, uid }: FirebaseUserMarker): Promise<void> {
    const { signedIn, cursor } = this;
    try {
      if (!cursor) throw new Error('There is no notification to continue after.');
      const page = await this.store.get({ ...notificationQuery(false, mid, uid, limit), startAfter: cursor });
      if (this.signedIn !== signedIn) return;
      this.notifications.setNotifications(page.map((document) => this.formatNotification(document)));
    } catch (error) {
      logFailure(error);
    }
  }

  /** Waits for the sign-in. It continues after the caller's own place and moves nobody else's. */
  async getHistory(wanted: HistoryQuery): Promise<readonly StoredDocument[]> {
    const { from, to, source, direction, startAfter, limit: count } = wanted;
    const { schemaName, id } = await answerOf(this.reader.pipe(filter(isDefined)));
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

  /** Publishes how many of them the user hasn't read. */
  countNewNotifications(list: readonly NotificationRecord[]): void {
    const lastRead = this.firebaseUser?.n_last_read;
    const unread = lastRead ? list.filter(({ create }) => create && create >= lastRead) : [];
    this.notifications.setNewNotificationsCount(unread.length);
  }

  /** The user looks at the notifications now. */
  async updateNotificationRead(): Promise<void> {
    if (!this.firebaseUser) return;
    try {
      await this.store.update('users', this.firebaseUser.id, { n_last_read: new Date() });
      this.notifications.setNewNotificationsCount(0);
    } catch (error) {
      console.error('FIREBASE DOC update err', error);
    }
  }

  /** Notes that the merchant's card payments were activated from the app. */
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
        // Signed out while the store was still signing in.
        await this.store.signOut();
        return;
      }
      this.reader.next(record);
      this.initUserDataFromFirestore(record.id, record.schemaName);
      this.initializeNotificationsListener(record);
      this.initializeSilentNotificationsListener(record);
    } catch (error) {
      console.error('firebase err', error);
      this.renewLater(record);
    }
  }

  private renewLater(record: MerchantRecord | undefined): void {
    if (this.isBroken || this.signedIn !== record) return;
    this.isBroken = true;
    this.pause.before(() => void this.renew());
  }

  /** Tokens for the store live an hour, so that the record is fetched again for a new one. */
  private async renew(): Promise<void> {
    const record = this.signedIn;
    if (!record || !this.isBroken) return;
    this.isBroken = false;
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
    this.stopQueries.push(this.store.live(query, onAnswer, onError));
  }

  private endQueries(): void {
    this.reader.next(undefined);
    for (const stop of this.stopQueries) stop();
    this.stopQueries = [];
  }
}

/** The newest notifications of the last 30 days that are addressed to a user. */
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

/** The names under which a user is written to: their own, their merchant's and everybody's. */
function addresseesOf(tenant: string, userId: number | string): readonly string[] {
  return [`${tenant}-${userId}`, tenant, 'null'];
}

function logFailure(error: unknown): void {
  console.error('FIREBASE ERROR', { error });
}
