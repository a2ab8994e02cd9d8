import { effect, untracked } from '@angular/core';

/** The printer button speaks up by itself once, but not from under an announcement. */
export function pointOutPrinters(isWanted: () => boolean): void {
  const waiting = effect(() => {
    const button = isWanted() ? document.getElementById('printer-hint') : null;
    if (!button || button.closest('[inert]')) return;
    waiting.destroy();
    untracked(() => button.click());
  });
}
