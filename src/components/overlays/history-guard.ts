import { DestroyRef, inject } from '@angular/core';

/**
 * Marks the extra entry that `addHistoryGuard` adds to the browser's history. If the user goes back to this entry while
 * a dialog is open, the app closes the dialog and stays open.
 */
const GUARD_STATE = 'floor';

/**
 * Makes sure that the browser's Back button can close a dialog. If the app was opened in a new tab, the Back button
 * would close the whole app instead. So this function adds an extra entry to the browser's history, before the first
 * page of the app.
 *
 * Call this when a dialog opens and not when the app starts, because browsers skip entries that were added before the
 * user has tapped anything.
 */
export function addHistoryGuard(): void {
  if (history.state === GUARD_STATE) {
    history.forward();
    return;
  }
  // Do nothing in browsers without the Navigation API, because only this API tells whether the current page is the
  // first page of the app. Only the first page needs the extra history entry that is added below.
  if (!('navigation' in window)) return;
  const { navigation } = window;
  const earlier = navigation.entries()[(navigation.currentEntry?.index ?? 0) - 1];
  if (earlier?.sameDocument) return;
  const page: unknown = history.state;
  history.replaceState(GUARD_STATE, '');
  history.pushState(page, '');
}

/**
 * Calls `stay` when the user goes back to the entry that `addHistoryGuard` has added. If `stay` returns `true`, the app
 * stays open. Otherwise the browser goes back once more, to the page that was open before the app.
 */
export function onBackToGuard(stay: () => boolean): void {
  const hear = (event: PopStateEvent) => {
    if (event.state !== GUARD_STATE) return;
    event.stopImmediatePropagation();
    if (stay()) history.forward();
    else history.back();
  };
  addEventListener('popstate', hear, { capture: true });
  inject(DestroyRef).onDestroy(() => removeEventListener('popstate', hear, { capture: true }));
}
