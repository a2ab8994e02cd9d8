import { effect, inject } from '@angular/core';
import { BackButton } from '../platform/device/back-button';

/**
 * The priorities of what the device's Back button does on a sell page. The highest one comes first; leaving the page
 * comes last.
 */
export const BackPriority = { Category: 20, SearchAndCamera: 30 } as const;

/** While `step` returns a function, the device's Back button calls this function instead of leaving the page. */
export function onBackButton(priority: number, step: () => (() => void) | undefined): void {
  const backButton = inject(BackButton);
  effect((onCleanup) => {
    const goBack = step();
    if (goBack) onCleanup(backButton.onPress(priority, goBack));
  });
}
