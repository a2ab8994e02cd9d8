/**
 * Selects the text of a field, but only if the field has kept the focus. An open dialog takes the focus back from the
 * page below. Selecting the text would focus the field again, and the two would fight over the focus forever.
 */
export function selectIfFocused(field: HTMLInputElement): void {
  if (document.activeElement === field) field.select();
}
