/** Calls `fn` once a burst of calls has been over for `ms` milliseconds, with the last call's arguments. */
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
