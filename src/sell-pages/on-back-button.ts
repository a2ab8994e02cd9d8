import { effect, inject } from '@angular/core';
import { addHistoryGuard } from '../components/overlays/history-guard';
import { BackButton } from '../platform/device/back-button';

/**
 * What the device's Back button does on a sell page. First, it closes the search or the camera. If neither is open, it
 * goes back from a subcategory to its parent category. Otherwise, it leaves the page.
 */
export const BackPriority = { Category: 20, SearchAndCamera: 30 } as const;

/**
 * Tells the device's Back button what to do on a sell page. A press on the button calls the function that `step`
 * returns. If `step` returns `undefined`, the step with the next lower priority is used.
 */
export function onBackButton(priority: number, step: () => (() => void) | undefined): void {
  const backButton = inject(BackButton);
  effect((onCleanup) => {
    const goBack = step();
    if (!goBack) return;
    addHistoryGuard();
    onCleanup(backButton.onPress(priority, goBack));
  });
}
