import { Dexie } from 'dexie';
import { unzipText } from '../../core/http/unzip-text';
import { searchCustomers } from '../customers/search-customers';
import { changesOf } from './server-answers';
import { storeChanges } from './store-changes';
import type { WorkerInitMessage, WorkerMessage, WorkerResponse, WorkerStoreRequest } from './worker-messages';

/* The database's heavy work, off the main thread: a connection of its own, driven by messages. */

let database: Dexie | undefined;

addEventListener('message', ({ data }: MessageEvent<WorkerMessage>) => {
  if ('message' in data) open(data);
  else if (database) void handle(data, database);
  else console.error('The database worker was used before it was told which database to open.');
});

function open({ schemaName, schema, version }: WorkerInitMessage): void {
  database?.close();
  database = new Dexie(schemaName);
  database.version(version).stores(schema);
}

function handle(request: Exclude<WorkerMessage, WorkerInitMessage>, target: Dexie): Promise<void> {
  if ('answer' in request) return store(target, request);
  return reply(request.requestId, () => searchCustomers(target.table('customers'), request.query));
}

/** Pages that are being stored, by id, until the next one has come. That is read meanwhile. */
const pages = new Map<string, Promise<void>>();

async function store(
  target: Dexie,
  { after, answer, kind, requestId, storedId }: WorkerStoreRequest,
): Promise<void> {
  const reading = readText(answer).then((text) => changesOf(JSON.parse(text), kind));
  const storing = Promise.all([reading, after && pageBefore(after)]).then(([changes]) =>
    storeChanges(target, changes),
  );
  await Promise.all([
    reply(requestId, async () => {
      const { nextToken } = await reading;
      if (nextToken) pages.set(storedId, storing);
      return nextToken;
    }),
    reply(storedId, () => storing),
  ]);
}

async function pageBefore(storedId: string): Promise<void> {
  const page = pages.get(storedId);
  // It was given to a worker that has failed since.
  if (!page) throw new Error('The page before this one is lost.');
  pages.delete(storedId);
  await page;
}

/** Large answers come packed, and the browser may or may not have unpacked them. */
function readText(bytes: ArrayBuffer): Promise<string> {
  const [first, second] = new Uint8Array(bytes);
  const isZipped = first === 0x1f && second === 0x8b;
  return isZipped ? unzipText(bytes) : Promise.resolve(new TextDecoder().decode(bytes));
}

async function reply(requestId: string, work: () => unknown): Promise<void> {
  let answer: WorkerResponse;
  try {
    answer = { requestId, response: await work() };
  } catch (error) {
    const { name, message } = error instanceof Error ? error : new Error(String(error));
    answer = { requestId, error: { name, message } };
  }
  postMessage(answer);
}
