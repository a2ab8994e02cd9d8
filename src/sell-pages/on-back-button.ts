import { effect, inject } from '@angular/core';
import { addHistoryGuard } from '../components/overlays/history-guard';
import { BackButton } from '../platform/device/back-button';

/**
 * The priorities of what the Back button does on a sell page. The highest one comes first; leaving the page
 * comes last.
 */
export const BackPriority = { Category: 20, SearchAndCamera: 30 } as const;

/** While `step` returns a function, the Back button calls this function instead of leaving the page. */
export function onBackButton(priority: number, step: () => (() => void) | undefined): void {
  const backButton = inject(BackButton);
  effect((onCleanup) => {
    const goBack = step();
    if (!goBack) return;
    addHistoryGuard();
    onCleanup(backButton.onPress(priority, goBack));
  });
}
