/**
 * Selects the text of a field, but only if the field still has the focus. While a dialog is open, Ionic takes the focus
 * away from fields on the page. Selecting the text would give the focus back to the field, and Ionic would take it away
 * again, in an endless loop.
 */
export function selectIfFocused(field: HTMLInputElement): void {
  if (document.activeElement === field) field.select();
}
