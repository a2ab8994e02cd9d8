import { effect, inject } from '@angular/core';
import { BackButton } from '../platform/device/back-button';

/** What the device's Back button does first on a sell page, before it leaves it. */
export const BackPriority = { Category: 20, SearchAndCamera: 30 } as const;

/** While there is such a step, the device's Back button takes it. */
export function onBackButton(priority: number, step: () => (() => void) | undefined): void {
  const backButton = inject(BackButton);
  effect((onCleanup) => {
    const goBack = step();
    if (goBack) onCleanup(backButton.onPress(priority, goBack));
  });
}
