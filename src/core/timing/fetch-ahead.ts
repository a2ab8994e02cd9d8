type Load = () => Promise<unknown>;

/**
 * The maximum number of files that the app loads in advance at the same time. A higher number could slow down requests
 * that the user is waiting for.
 */
const MAX_AT_ONCE = 2;

/**
 * Becomes `true` when a signed-in user has opened a page. Until then, the app loads no code in advance, because that
 * would slow down the sign-in.
 */
let hasBegun = false;
let underWay = 0;
const waiting: Load[] = [];

/**
 * Loads code in advance, for example the code of a dialog, so that the dialog opens even without a network. Loading
 * starts once a signed-in user has opened a page. Returns `load` unchanged.
 *
 *     const loadSummary = fetchAhead(() => import('./summary-component'));
 */
export function fetchAhead<Code>(load: () => Promise<Code>): () => Promise<Code> {
  void queueFetch(load);
  return load;
}

/** Queues `load`, which loads code or data in advance. Resolves when `load` has finished or failed. */
export function queueFetch(load: Load): Promise<void> {
  return new Promise((resolve) => {
    waiting.push(() =>
      load().then(
        () => resolve(),
        (error: unknown) => {
          console.warn('Code or data could not be loaded in advance. It is loaded when it is needed.', error);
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
