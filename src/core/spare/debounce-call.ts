/**
 * Returns a debounced version of `fn`: it runs `fn` once, `ms` milliseconds after the last call, with the arguments of
 * that call.
 * @deprecated This app doesn't use it. Kept for other apps that share this code.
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
