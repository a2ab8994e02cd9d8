export type TypedField = HTMLInputElement | HTMLTextAreaElement;

/** While the browser prints a receipt, a scanner that ends its codes with Tab can't send more codes than this. */
const MAX_TABS = 9;

/** The state of a field before a key was pressed. */
export interface FieldState {
  readonly field: TypedField;
  readonly value: string;
  readonly selection: readonly [number | null, number | null];
}

/** Returns the innermost focused element. An Ionic button, for example, contains another button in its shadow root. */
export function focusedElement(): Element | null {
  let focused = document.activeElement;
  while (focused?.shadowRoot?.activeElement) focused = focused.shadowRoot.activeElement;
  return focused;
}

/** Whether the user can type into this element. This includes fields for numbers and dates. */
export function isTypeable(element: Element | null): element is TypedField {
  return !!element?.matches('input:read-write, textarea:read-write');
}

export function isForNumbers(field: TypedField): boolean {
  return field.matches('[data-number]');
}

export function isForTexts(field: TypedField): boolean {
  return !isForNumbers(field) && !field.matches('[type^=date], [type=time], [type=month], [type=week]');
}

export function stateOf(field: TypedField): FieldState {
  const { value, selectionStart, selectionEnd } = field;
  return { field, value, selection: [selectionStart, selectionEnd] };
}

/**
 * Restores a field. `isAppInformed` says whether the app has been told about the changed text. In this case, it is also
 * told about the restored text.
 */
export function restore({ field, value, selection }: FieldState, isAppInformed: boolean): void {
  if (field.value === value) return;
  field.value = value;
  if (isAppInformed) fireInput(field);
  if (selection[0] !== null && focusedElement() === field) field.setSelectionRange(...selection);
}

/** Writes a text at the position of the cursor or over the selected text, as if the user had typed it. */
export function writeInto({ field, value, selection }: FieldState, text: string): void {
  const [start, end] = [selection[0] ?? value.length, selection[1] ?? value.length];
  const room = field.maxLength < 0 ? Infinity : field.maxLength - value.length + end - start;
  const written = text.slice(0, Math.max(0, room));
  field.value = value.slice(0, start) + written + value.slice(end);
  // Scripts can't move the cursor in fields for e-mail addresses.
  if (selection[0] !== null) field.setSelectionRange(start + written.length, start + written.length);
  fireInput(field);
}

export function fireInput(field: TypedField): void {
  field.dispatchEvent(new Event('input', { bubbles: true }));
}

/**
 * Catches what is typed while the browser prints. In this time, the page gets no key events, but the focused field
 * still receives the characters. Call this before the browser prints, and call the returned function afterwards: it
 * returns the typed text, with a line break for each Enter or Tab, and restores the page.
 *
 * If a field for an amount has the focus, pass it as `amount`. The field then catches the keys itself, because it would
 * save its amount if it lost the focus. In this case, an Enter or Tab is lost.
 */
export function catchKeys(amount?: TypedField): () => string {
  return amount ? catchInField(amount) : catchInHiddenFields();
}

function catchInField(field: TypedField): () => string {
  const before = stateOf(field);
  const [start, end] = before.selection;
  return () => {
    const grown = field.value.length - before.value.length;
    // If text is still selected, no key has arrived, because the first one would have replaced the selection.
    const isTyped = field.selectionStart === field.selectionEnd;
    const caught = isTyped ? field.value.slice(start ?? 0, (end ?? 0) + grown) : '';
    restore(before, false);
    return caught;
  };
}

/** Each Tab moves the focus to the next hidden field, so the number of fields limits the number of codes. */
function catchInHiddenFields(): () => string {
  const focused = focusedElement();
  const selection = isTypeable(focused) ? stateOf(focused).selection : undefined;
  const { place, fields } = addHiddenFields();
  fields[0]?.focus();
  return () => {
    const current = fields.findIndex((field) => field === document.activeElement);
    const used = current < 0 ? fields : fields.slice(0, current + 1);
    place.remove();
    if (focused instanceof HTMLElement) focused.focus();
    // Restore the selection, because the search selects its whole text when it gets the focus.
    if (selection && selection[0] !== null) (focused as TypedField).setSelectionRange(...selection);
    return used.map(({ value }) => value).join('\n');
  };
}

/** Adds the fields to the topmost dialog, if one is open. A dialog takes the focus back from elements outside of it. */
function addHiddenFields() {
  const dialogs = document.querySelectorAll(
    'ion-modal, ion-popover, ion-alert, ion-action-sheet, ion-loading',
  );
  const place = document.createElement('div');
  place.ariaHidden = 'true';
  place.style.cssText = 'position: fixed; opacity: 0; pointer-events: none';
  const fields = Array.from({ length: MAX_TABS + 1 }, () => {
    const field = document.createElement('textarea');
    field.inputMode = 'none';
    return field;
  });
  place.append(...fields);
  (Array.from(dialogs).at(-1) ?? document.body).append(place);
  return { place, fields };
}
