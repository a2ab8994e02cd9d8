/**
 * Returns a function that calls `fn` only after it hasn't been called for `ms` milliseconds. `fn` gets the arguments of
 * the last call.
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
