/**
 * Selects the text of a field that has just received the focus, but only if the field still has the focus. While a
 * dialog is open, Ionic immediately takes the focus away from fields on the page behind the dialog. Selecting the text
 * would then give the focus back to the field. The field would call this function again, and so on, in an endless loop.
 */
export function selectIfFocused(field: HTMLInputElement): void {
  if (document.activeElement === field) field.select();
}
