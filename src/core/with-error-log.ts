import { effect, type Resource } from '@angular/core';

/** Logs the error if a page's data can't be loaded. The page itself only tells the user that loading failed. */
export function withErrorLog<Loaded extends Pick<Resource<unknown>, 'error'>>(loaded: Loaded): Loaded {
  effect(() => {
    const error = loaded.error();
    if (error) console.warn('The data for a page or dialog could not be loaded.', error);
  });
  return loaded;
}
