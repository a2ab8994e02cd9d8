type Load = () => Promise<unknown>;

/** Only this many files are fetched ahead at once, so that they don't delay requests that the user is waiting for. */
const MAX_AT_ONCE = 2;

/** Whether fetching ahead has started. It starts when the first page of a signed-in user is open. */
let hasBegun = false;
let underWay = 0;
const waiting: Load[] = [];

/**
 * Fetches code ahead of its first use, for example the code of a dialog. The fetch starts when the first page of a
 * signed-in user is open, so that the dialog later opens even without a network. Returns the same function.
 *
 *     const loadSummary = fetchAhead(() => import('./summary-component'));
 */
export function fetchAhead<Code>(load: () => Promise<Code>): () => Promise<Code> {
  void queueFetch(load);
  return load;
}

/** Fetches the code when its turn comes. Resolves when the fetch has ended, even if it failed. */
export function queueFetch(load: Load): Promise<void> {
  return new Promise((resolve) => {
    waiting.push(() =>
      load().then(
        () => resolve(),
        (error: unknown) => {
          console.warn('Fetched again when it is needed.', error);
          resolve();
        },
      ),
    );
    fetchNext();
  });
}

export function startFetchingAhead(): void {
  hasBegun = true;
  fetchNext();
}

function fetchNext(): void {
  while (hasBegun && underWay < MAX_AT_ONCE) {
    const load = waiting.shift();
    if (!load) return;
    underWay += 1;
    void load().then(() => {
      underWay -= 1;
      fetchNext();
    });
  }
}
