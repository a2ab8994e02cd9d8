type Load = () => Promise<unknown>;

let waiting: Load[] | undefined = [];

/**
 * For code that comes with its first use, such as a dialog's: it is fetched once the signed-in user's first
 * page is open, if nobody has asked for it by then. So it is there when the network isn't.
 *
 *     const loadSummary = fetchAhead(() => import('./summary-component'));
 */
export function fetchAhead<Code>(load: () => Promise<Code>): () => Promise<Code> {
  if (waiting) waiting.push(load);
  else fetchQuietly(load);
  return load;
}

export function fetchWhatWaits(): void {
  waiting?.forEach(fetchQuietly);
  waiting = undefined;
}

function fetchQuietly(load: Load): void {
  load().catch((error: unknown) => console.warn('Fetched again when it is needed.', error));
}
