import { effect, inject } from '@angular/core';
import { addHistoryGuard } from '../components/overlays/history-guard';
import { BackButton } from '../platform/device/back-button';

/**
 * On a sell page, the device's Back button first closes the search or the camera. Only the next press goes back from a
 * subcategory to its parent category. The action with the higher priority runs first.
 */
export const BackPriority = { Category: 20, SearchAndCamera: 30 } as const;

/**
 * Adds an action to the device's Back button. `step` returns the action, or `undefined` if there is nothing to do now,
 * for example because the search is already closed. In that case, the action with the next lower priority runs.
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
