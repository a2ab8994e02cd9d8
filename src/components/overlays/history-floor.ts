import { DestroyRef, inject } from '@angular/core';

/**
 * State of an entry in the browser's history that lies below the app's first page. Without an earlier page, the browser's
 * Back button would leave the app although a dialog is open; with this entry, the app hears of Back. The router doesn't
 * know the entry.
 */
const FLOOR = 'floor';

/** To be called before a dialog opens: browsers skip entries that a page adds before the user has tapped anything. */
export function layFloor(): void {
  if (history.state === FLOOR) {
    history.forward();
    return;
  }
  // Browsers without this interface leave the app only from its first page.
  if (!('navigation' in window)) return;
  const { navigation } = window;
  const earlier = navigation.entries()[(navigation.currentEntry?.index ?? 0) - 1];
  if (earlier?.sameDocument) return;
  const page: unknown = history.state;
  history.replaceState(FLOOR, '');
  history.pushState(page, '');
}

/** `stay` says whether the app stays open; otherwise Back goes on to what was open before the app. */
export function onBackToFloor(stay: () => boolean): void {
  const hear = (event: PopStateEvent) => {
    if (event.state !== FLOOR) return;
    event.stopImmediatePropagation();
    if (stay()) history.forward();
    else history.back();
  };
  addEventListener('popstate', hear, { capture: true });
  inject(DestroyRef).onDestroy(() => removeEventListener('popstate', hear, { capture: true }));
}
