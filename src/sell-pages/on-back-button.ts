import { effect, inject } from '@angular/core';
import { addHistoryGuard } from '../components/overlays/history-guard';
import { BackButton } from '../platform/device/back-button';

/**
 * On a sell page, the device's Back button can close the search or the camera, or go back from a subcategory to its
 * parent. If several of these steps are possible, it takes the one with the highest priority. If none is possible, it
 * leaves the page.
 */
export const BackPriority = { Category: 20, SearchAndCamera: 30 } as const;

/**
 * While `step` returns a function, a press on the device's Back button calls this function instead of leaving the page.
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
