/**
 * Selecting text also focuses the field. Without this check, the field and an open dialog would endlessly take the
 * focus from each other.
 */
export function selectIfFocused(field: HTMLInputElement): void {
  if (document.activeElement === field) field.select();
}
