/**
 * Returns the median time of an action in milliseconds. The first 50 runs only warm up the code and aren't measured.
 */
export function medianTime(action: () => void): number {
  for (let run = 0; run < 50; run += 1) action();

  const times: number[] = [];
  const end = performance.now() + 500;
  while (performance.now() < end || times.length < 5) {
    const start = performance.now();
    action();
    times.push(performance.now() - start);
  }
  return times.sort((a, b) => a - b)[times.length >> 1] ?? 0;
}
