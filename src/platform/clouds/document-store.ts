import { inject } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import type { Auth } from 'firebase/auth';
import type { Firestore, Query, QueryDocumentSnapshot, QuerySnapshot } from 'firebase/firestore';
import { FirebaseProject } from './firebase-project';
import { askLocalCloud, jsonRequest } from './local-cloud';
import { LocalCloudEvents } from './local-cloud-events';

/** The fields of a document. Times are `Date` objects, both when the app writes a document and when it reads one. */
export type DocumentFields = Readonly<Record<string, unknown>>;

export interface StoredDocument {
  readonly id: string;
  readonly data: DocumentFields;
}

export interface DocumentCondition {
  readonly field: string;
  readonly op: '==' | '>=' | '<=' | 'array-contains-any';
  readonly value: unknown;
}

export interface DocumentQuery {
  readonly collection: string;
  readonly where: readonly DocumentCondition[];
  readonly orderBy?: { readonly field: string; readonly direction: 'asc' | 'desc' };
  readonly limit?: number;
  /**
   * To load the next page of a long list, set this to the last document of the previous page. The query then returns
   * only the documents that come after this document in the sort order.
   */
  readonly startAfter?: StoredDocument;
}

export interface LiveAnswer {
  /** All documents that match the query at this moment. */
  readonly documents: readonly StoredDocument[];
  /** The documents that the previous `LiveAnswer` didn't contain. */
  readonly added: readonly StoredDocument[];
  /**
   * Whether the documents come from the cloud. Otherwise, they come from the cache on the device, and the cloud may
   * have newer ones.
   */
  readonly isFromCloud: boolean;
}

/** A cloud database with collections of documents. Users can read their own documents after they have signed in. */
export abstract class DocumentStore {
  abstract signIn(customToken: string): Promise<void>;
  abstract signOut(): Promise<void>;
  /**
   * Stores a copy of the documents on the device, so that the app can read them without a network, even after a
   * restart. Call this before any method that reads or writes documents.
   *
   * Rejects with the `code` "failed-precondition" if another tab already stores such a copy, or "unimplemented" if the
   * browser can't store one. In both cases, the document store still works, but without the copy.
   */
  abstract enableOfflinePersistence(): Promise<void>;
  abstract get(query: DocumentQuery): Promise<readonly StoredDocument[]>;
  /**
   * Adds a document and returns its ID when the cloud has stored it. Without a network, the promise stays pending until
   * the device is online again.
   */
  abstract add(collection: string, data: DocumentFields): Promise<string>;
  /** Changes the given fields of a document. The other fields stay the same. */
  abstract update(collection: string, id: string, data: DocumentFields): Promise<void>;
  /**
   * Calls `listener` with the documents that match the query, and again whenever they change. If an error ends the
   * query, calls `onError`. Returns a function that ends the query.
   */
  abstract subscribe(
    query: DocumentQuery,
    listener: (answer: LiveAnswer) => void,
    onError: (error: unknown) => void,
  ): () => void;
}

type FirestoreSdk = typeof import('firebase/firestore');

export class FirebaseDocumentStore extends DocumentStore {
  private readonly project = inject(FirebaseProject);
  private auth?: Promise<Auth>;
  private started?: Promise<{ sdk: FirestoreSdk; store: Firestore }>;
  /** The SDK's own object for each loaded document. The SDK needs this object if a query has a `startAfter`. */
  private readonly positions = new WeakMap<StoredDocument, QueryDocumentSnapshot>();

  async signIn(customToken: string): Promise<void> {
    const { signInWithCustomToken } = await import('firebase/auth');
    await signInWithCustomToken(await this.startAuth(), customToken);
  }

  async signOut(): Promise<void> {
    await (await this.startAuth()).signOut();
  }

  async enableOfflinePersistence(): Promise<void> {
    const { sdk, store } = await this.start();
    // The SDK has a newer setting for keeping documents on the device. It isn't used here, because a failure would
    // then only be logged on the console, and the caller wouldn't get an error.
    // eslint-disable-next-line @typescript-eslint/no-deprecated
    await sdk.enableIndexedDbPersistence(store);
  }

  async get(query: DocumentQuery): Promise<readonly StoredDocument[]> {
    const { sdk, store } = await this.start();
    const snapshot = await sdk.getDocs(this.translate(sdk, store, query));
    return snapshot.docs.map((found) => this.read(sdk, found));
  }

  async add(collection: string, data: DocumentFields): Promise<string> {
    const { sdk, store } = await this.start();
    return (await sdk.addDoc(sdk.collection(store, collection), data)).id;
  }

  async update(collection: string, id: string, data: DocumentFields): Promise<void> {
    const { sdk, store } = await this.start();
    await sdk.updateDoc(sdk.doc(store, collection, id), { ...data });
  }

  subscribe(
    query: DocumentQuery,
    listener: (answer: LiveAnswer) => void,
    onError: (error: unknown) => void,
  ): () => void {
    let ended = false;
    let stop: (() => void) | undefined;
    this.start()
      .then(({ sdk, store }) => {
        if (ended) return;
        const answer = (snapshot: QuerySnapshot) => listener(this.answerOf(sdk, snapshot));
        // The SDK answers first from the cache on the device, and then from the cloud. Without this option, it would
        // skip the second answer if the documents are the same, and `isFromCloud` would stay false.
        const options = { includeMetadataChanges: true };
        stop = sdk.onSnapshot(this.translate(sdk, store, query), options, answer, onError);
      })
      .catch(onError);
    return () => {
      ended = true;
      stop?.();
    };
  }

  private answerOf(sdk: FirestoreSdk, snapshot: QuerySnapshot): LiveAnswer {
    const documents = snapshot.docs.map((found) => this.read(sdk, found));
    const added = new Set(
      snapshot
        .docChanges()
        .filter(({ type }) => type === 'added')
        .map(({ doc }) => doc.id),
    );
    return {
      documents,
      added: documents.filter(({ id }) => added.has(id)),
      isFromCloud: !snapshot.metadata.fromCache,
    };
  }

  private translate(sdk: FirestoreSdk, store: Firestore, query: DocumentQuery): Query {
    const constraints = [
      ...query.where.map(({ field, op, value }) => sdk.where(field, op, value)),
      ...(query.orderBy ? [sdk.orderBy(query.orderBy.field, query.orderBy.direction)] : []),
      ...(query.startAfter ? [sdk.startAfter(this.positionOf(query.startAfter))] : []),
      ...(query.limit === undefined ? [] : [sdk.limit(query.limit)]),
    ];
    return sdk.query(sdk.collection(store, query.collection), ...constraints);
  }

  private positionOf(document: StoredDocument): QueryDocumentSnapshot {
    const position = this.positions.get(document);
    if (!position) throw new Error(`Document ${document.id} was not loaded by this store.`);
    return position;
  }

  private read(sdk: FirestoreSdk, snapshot: QueryDocumentSnapshot): StoredDocument {
    const document = { id: snapshot.id, data: convertTimestamps(sdk, snapshot.data()) as DocumentFields };
    this.positions.set(document, snapshot);
    return document;
  }

  private start(): Promise<{ sdk: FirestoreSdk; store: Firestore }> {
    return (this.started ??= Promise.all([import('firebase/firestore'), this.project.app()]).then(
      ([sdk, app]) => ({ sdk, store: sdk.getFirestore(app) }),
    ));
  }

  /**
   * Starts the part of the SDK that signs users in. In the app for phones and tablets, the support for sign-in pop-ups
   * is left out, because such pop-ups don't work there.
   */
  private startAuth(): Promise<Auth> {
    return (this.auth ??= Promise.all([import('firebase/auth'), this.project.app()]).then(([sdk, app]) =>
      Capacitor.isNativePlatform()
        ? sdk.initializeAuth(app, { persistence: sdk.indexedDBLocalPersistence })
        : sdk.getAuth(app),
    ));
  }
}

function convertTimestamps(sdk: FirestoreSdk, value: unknown): unknown {
  if (value instanceof sdk.Timestamp) return value.toDate();
  if (Array.isArray(value)) return value.map((entry) => convertTimestamps(sdk, entry));
  if (value === null || typeof value !== 'object' || Object.getPrototypeOf(value) !== Object.prototype)
    return value;
  return Object.fromEntries(
    Object.entries(value).map(([key, entry]) => [key, convertTimestamps(sdk, entry)]),
  );
}

const RETRY_MS = 1_000;

export class LocalDocumentStore extends DocumentStore {
  private readonly events = inject(LocalCloudEvents);
  private session = '';

  async signIn(customToken: string): Promise<void> {
    const request = jsonRequest('POST', { token: customToken });
    ({ session: this.session } = await askLocalCloud<{ session: string }>('documents/session', request));
  }

  signOut(): Promise<void> {
    this.session = '';
    return Promise.resolve();
  }

  /** Does nothing, because the simulated cloud can always be reached. */
  enableOfflinePersistence(): Promise<void> {
    return Promise.resolve();
  }

  get({ collection, startAfter, ...query }: DocumentQuery): Promise<readonly StoredDocument[]> {
    const position = query.orderBy && startAfter?.data[query.orderBy.field];
    return this.send('POST', `${collection}/query`, { ...query, startAfter: position });
  }

  async add(collection: string, data: DocumentFields): Promise<string> {
    return (await this.send<{ id: string }>('POST', collection, data)).id;
  }

  async update(collection: string, id: string, data: DocumentFields): Promise<void> {
    await this.send('PUT', `${collection}/${id}`, data);
  }

  subscribe(
    query: DocumentQuery,
    listener: (answer: LiveAnswer) => void,
    onError: (error: unknown) => void,
  ): () => void {
    let latest = 0;
    let retry: ReturnType<typeof setTimeout> | undefined;
    let known: string | undefined;
    let knownIds = new Set<string>();

    const ask = async () => {
      const asked = ++latest;
      const documents = await this.get(query);
      const text = JSON.stringify(documents);
      if (asked !== latest || text === known) return;
      const added = documents.filter(({ id }) => !knownIds.has(id));
      known = text;
      knownIds = new Set(documents.map(({ id }) => id));
      listener({ documents, added, isFromCloud: true });
    };
    const refresh = () => {
      clearTimeout(retry);
      void ask().catch(fail);
    };
    const fail = (error: unknown) => {
      if (latest === Infinity) return;
      // After one of these HTTP statuses, a retry wouldn't help, so end the query. After any other error, such as a
      // lost connection, send the query again.
      if (error instanceof Error && [401, 403, 404].some((status) => status === error.cause)) {
        end();
        onError(error);
      } else {
        retry = setTimeout(refresh, RETRY_MS);
      }
    };
    const stopListening = this.events.on(`documents/${query.collection}`, refresh);
    const end = () => {
      latest = Infinity;
      clearTimeout(retry);
      stopListening();
    };
    refresh();
    return end;
  }

  private send<T>(method: 'POST' | 'PUT', path: string, body: unknown): Promise<T> {
    return askLocalCloud<T>(
      `documents/${path}`,
      jsonRequest(method, body, { 'X-Document-Session': this.session }),
    );
  }
}
