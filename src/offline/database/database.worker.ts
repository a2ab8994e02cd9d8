import { Dexie } from 'dexie';
import { unzipText } from '../../core/http/unzip-text';
import { searchCustomers } from '../customers/search-customers';
import { changesOf } from './server-answers';
import { storeChanges } from './store-changes';
import type { WorkerInitMessage, WorkerMessage, WorkerResponse, WorkerStoreRequest } from './worker-messages';

/*
 * This worker parses and stores the back end's responses and searches the customers. Without it, this work would block
 * the user interface. The worker has its own connection to the database and receives its tasks as messages.
 */

let database: Dexie | undefined;

addEventListener('message', ({ data }: MessageEvent<WorkerMessage>) => {
  if ('message' in data) open(data);
  else if (database) void handle(data, database);
  else console.error('The database worker got a task before it was told which database to open.');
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

/**
 * The back end sends a long list of products in several pages, which have to be stored in the right order. This map
 * contains a promise for each page, which resolves when the page is stored. The next page waits for this promise. The
 * keys are the IDs that the app has given to the pages.
 */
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
  // If the worker has crashed and a new one was started, the new worker doesn't know whether the previous page was
  // stored. Storing this page could leave a gap in the data, so fail instead.
  if (!page) throw new Error('A page of an answer can’t be stored, because the page before it was lost.');
  pages.delete(storedId);
  await page;
}

/**
 * Converts the bytes of a response into a string. Decompresses them first if necessary, because the back end compresses
 * large responses with gzip, and the browser doesn't always decompress them.
 */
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
