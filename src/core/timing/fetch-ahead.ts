type Load = () => Promise<unknown>;

/** What the user needs now finds the way free. */
const MOST_AT_ONCE = 2;

/** Not begun before a signed-in user's first page is open. */
let hasBegun = false;
let underWay = 0;
const waiting: Load[] = [];

/**
 * For code that comes with its first use, such as a dialog's: it is fetched once the signed-in user's first
 * page is open, if nobody has asked for it by then. So it is there when the network isn't.
 *
 *     const loadSummary = fetchAhead(() => import('./summary-component'));
 */
export function fetchAhead<Code>(load: () => Promise<Code>): () => Promise<Code> {
  void fetchInTurn(load);
  return load;
}

/** Settles when it is fetched, or can't be. */
export function fetchInTurn(load: Load): Promise<void> {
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

export function fetchWhatWaits(): void {
  hasBegun = true;
  fetchNext();
}

function fetchNext(): void {
  while (hasBegun && underWay < MOST_AT_ONCE) {
    const load = waiting.shift();
    if (!load) return;
    underWay += 1;
    void load().then(() => {
      underWay -= 1;
      fetchNext();
    });
  }
}
