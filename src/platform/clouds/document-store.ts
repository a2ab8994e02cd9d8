import { inject } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import type { Auth } from 'firebase/auth';
import type { Firestore, Query, QueryDocumentSnapshot, QuerySnapshot } from 'firebase/firestore';
import { FirebaseProject } from './firebase-project';
import { askLocalCloud, jsonRequest } from './local-cloud';
import { LocalCloudEvents } from './local-cloud-events';

/** Fields of a document. Times are dates, on the way in and on the way out. */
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
  /** Only what comes after this document in the order. It must be one that the store gave out. */
  readonly startAfter?: StoredDocument;
}

export interface LiveAnswer {
  /** Everything that the query finds now. */
  readonly documents: readonly StoredDocument[];
  /** Those that the answer before didn't hold. */
  readonly added: readonly StoredDocument[];
  /** False for what the device had kept: the cloud may know more by now. */
  readonly isFromCloud: boolean;
}

/** A cloud store of documents in collections, from which a signed-in user reads what is theirs. */
export abstract class DocumentStore {
  abstract signIn(customToken: string): Promise<void>;
  abstract signOut(): Promise<void>;
  /**
   * Keeps documents on the device across restarts. Has to come before any other use of the documents.
   * Rejects with the `code` "failed-precondition" when another tab does so already, and with
   * "unimplemented" where the browser can't; the store works on without.
   */
  abstract enableOfflinePersistence(): Promise<void>;
  abstract get(query: DocumentQuery): Promise<readonly StoredDocument[]>;
  /** Gives the new document's id once the cloud has it: without a connection, later. */
  abstract add(collection: string, data: DocumentFields): Promise<string>;
  /** Changes the given fields and keeps the others. */
  abstract update(collection: string, id: string, data: DocumentFields): Promise<void>;
  /** Answers now and after every change. An error ends the query. Returns the function that ends it. */
  abstract live(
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
  /** What the cloud needs to continue after a document that was given out. */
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
    // Its successor, a setting, tells of a refusal only on the console.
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

  live(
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
        // Otherwise the cloud's first answer would pass unheard where it changes nothing.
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
    if (!position) throw new Error(`Document ${document.id} was not given out by this store.`);
    return position;
  }

  private read(sdk: FirestoreSdk, snapshot: QueryDocumentSnapshot): StoredDocument {
    const document = { id: snapshot.id, data: datesIn(sdk, snapshot.data()) as DocumentFields };
    this.positions.set(document, snapshot);
    return document;
  }

  private start(): Promise<{ sdk: FirestoreSdk; store: Firestore }> {
    return (this.started ??= Promise.all([import('firebase/firestore'), this.project.app()]).then(
      ([sdk, app]) => ({ sdk, store: sdk.getFirestore(app) }),
    ));
  }

  /** In a web view the sign-in is kept without the pop-up and frame support that only browsers have. */
  private startAuth(): Promise<Auth> {
    return (this.auth ??= Promise.all([import('firebase/auth'), this.project.app()]).then(([sdk, app]) =>
      Capacitor.isNativePlatform()
        ? sdk.initializeAuth(app, { persistence: sdk.indexedDBLocalPersistence })
        : sdk.getAuth(app),
    ));
  }
}

function datesIn(sdk: FirestoreSdk, value: unknown): unknown {
  if (value instanceof sdk.Timestamp) return value.toDate();
  if (Array.isArray(value)) return value.map((entry) => datesIn(sdk, entry));
  if (value === null || typeof value !== 'object' || Object.getPrototypeOf(value) !== Object.prototype)
    return value;
  return Object.fromEntries(Object.entries(value).map(([key, entry]) => [key, datesIn(sdk, entry)]));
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

  /** The local back end is always near: nothing is kept. */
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

  live(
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
      // Only a refusal ends the query. A lost connection or an overloaded server is waited for.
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
