/**
 * Returns a function that calls `fn` only after it hasn't been called for `ms` milliseconds. `fn` gets the arguments of
 * the last call.
 * @deprecated The app itself doesn't use this, but other code may.
 */
export function debounceCall<This, Args extends unknown[]>(
  fn: (this: This, ...args: Args) => void,
  ms: number,
): (this: This, ...args: Args) => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  return function (...args) {
    clearTimeout(timer);
    timer = setTimeout(() => fn.apply(this, args), ms);
  };
}
