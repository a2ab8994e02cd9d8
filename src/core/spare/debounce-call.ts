/**
 * Returns a delayed version of `fn`. If it is called several times within `ms` milliseconds, only the last call counts.
 * @deprecated Not used in this app. Kept because other projects may still call it.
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
