/** An open dialog takes the focus back from the page below. Selecting would fetch it again, without end. */
export function selectIfFocused(field: HTMLInputElement): void {
  if (document.activeElement === field) field.select();
}
