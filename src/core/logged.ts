import { effect, type Resource } from '@angular/core';

/** For what a page loads: the page only says that it failed, and the log says why. */
export function logged<Loaded extends Pick<Resource<unknown>, 'error'>>(loaded: Loaded): Loaded {
  effect(() => {
    const error = loaded.error();
    if (error) console.warn('What a page needs can’t be loaded.', error);
  });
  return loaded;
}
