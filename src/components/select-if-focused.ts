/**
 * Selects the text of a field, but only if the field still has the focus. While a dialog is open, Ionic takes the focus
 * away from the page below. Selecting the text would focus the field again, and this would repeat forever.
 */
export function selectIfFocused(field: HTMLInputElement): void {
  if (document.activeElement === field) field.select();
}
