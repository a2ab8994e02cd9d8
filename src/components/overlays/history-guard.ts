import { DestroyRef, inject } from '@angular/core';

/**
 * Marks the extra entry that `addHistoryGuard` adds to the browser's history, so that the Back button doesn't leave the
 * app while a dialog is open. When the user goes back to this entry, the app only closes the dialog.
 */
const GUARD_STATE = 'floor';

/**
 * Makes sure that the browser's Back button closes an open dialog and not the whole app. On the first page that the
 * user has opened, Back would leave the app. This function therefore adds a history entry that Back can return to. When
 * the user returns to this entry, the app closes the dialog.
 */
export function addHistoryGuard(): void {
  if (history.state === GUARD_STATE) {
    history.forward();
    return;
  }
  // The first page of the app needs an extra history entry, so that the Back button doesn't leave the app. Without the
  // Navigation API, the app can't tell whether this is the first page, so do nothing.
  if (!('navigation' in window)) return;
  const { navigation } = window;
  const earlier = navigation.entries()[(navigation.currentEntry?.index ?? 0) - 1];
  if (earlier?.sameDocument) return;
  const page: unknown = history.state;
  history.replaceState(GUARD_STATE, '');
  history.pushState(page, '');
}

/**
 * Lets the app decide what happens when the user is about to leave it with the browser's Back button. `stay` is called
 * when the user reaches the history entry that `addHistoryGuard` added. If it returns `true`, the app stays open.
 * Otherwise, the browser goes back to the page that was open before the app.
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
