import { effect, inject } from '@angular/core';
import { addHistoryGuard } from '../components/overlays/history-guard';
import { BackButton } from '../platform/device/back-button';

/** A higher priority comes first: the Back button closes the search or the camera before it leaves a subcategory. */
export const BackPriority = { Category: 20, SearchAndCamera: 30 } as const;

/**
 * `step` returns the action of the device's Back button. If it returns `undefined`, the button runs the action with the
 * next lower priority.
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
