import { DestroyRef, inject } from '@angular/core';

/** Marks the extra entry that `addHistoryGuard` adds to the browser's history. */
const GUARD_STATE = 'floor';

/**
 * Adds an entry to the browser's history, so that the Back button closes a dialog and not the whole app.
 *
 * Call this when a dialog opens. Browsers skip entries that were added before the user's first tap.
 */
export function addHistoryGuard(): void {
  if (history.state === GUARD_STATE) {
    history.forward();
    return;
  }
  // Only the first page of the app needs the extra entry. Without the Navigation API, the app can't recognise this
  // page.
  if (!('navigation' in window)) return;
  const { navigation } = window;
  const earlier = navigation.entries()[(navigation.currentEntry?.index ?? 0) - 1];
  if (earlier?.sameDocument) return;
  const page: unknown = history.state;
  history.replaceState(GUARD_STATE, '');
  history.pushState(page, '');
}

/**
 * Calls `stay` when the user goes back to the entry from `addHistoryGuard`. If `stay` returns `false`, the browser
 * leaves the app.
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
