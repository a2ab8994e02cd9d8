export type TypedField = HTMLInputElement | HTMLTextAreaElement;

/**
 * How many presses of the Tab key the app can handle while the browser is printing. The cashier may already be scanning
 * products for the next customer, and some scanners send a Tab after each code. The app catches the codes in hidden
 * fields, and each Tab moves the focus to the next of these fields.
 */
const MAX_TABS = 9;

/** The text and the selection of a field at one moment, so that the field can be restored later. */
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

/**
 * Whether the user can type into this element. `:read-write` doesn't match buttons, checkboxes and read-only fields.
 */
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
 * Restores the text and the selection of a field. Set `isAppInformed` if the app has already received an input event
 * for the text that is being replaced. The field then sends another input event, so that the app gets the restored
 * text.
 */
export function restore({ field, value, selection }: FieldState, isAppInformed: boolean): void {
  if (field.value === value) return;
  field.value = value;
  if (isAppInformed) fireInput(field);
  if (selection[0] !== null && focusedElement() === field) field.setSelectionRange(...selection);
}

/** Inserts text at the cursor, or replaces the selected text, as if the user had typed it. */
export function writeInto({ field, value, selection }: FieldState, text: string): void {
  const [start, end] = [selection[0] ?? value.length, selection[1] ?? value.length];
  const room = field.maxLength < 0 ? Infinity : field.maxLength - value.length + end - start;
  const written = text.slice(0, Math.max(0, room));
  field.value = value.slice(0, start) + written + value.slice(end);
  // `selection[0]` is `null` for some fields, such as those for e-mail addresses. In such a field, the browser doesn't
  // let scripts move the cursor.
  if (selection[0] !== null) field.setSelectionRange(start + written.length, start + written.length);
  fireInput(field);
}

export function fireInput(field: TypedField): void {
  field.dispatchEvent(new Event('input', { bubbles: true }));
}

/**
 * Catches the text that is typed or scanned while the browser is printing. Call this before printing, and call the
 * returned function afterwards to get the text. Normally, a hidden field takes the focus and catches the text. If the
 * cashier is typing in an amount field, pass that field as `amount`. The amount field then keeps the focus. If it lost
 * the focus, it would save a half-typed amount.
 */
export function catchKeys(amount?: TypedField): () => string {
  return amount ? catchInField(amount) : catchInHiddenFields();
}

function catchInField(field: TypedField): () => string {
  const before = stateOf(field);
  const [start, end] = before.selection;
  return () => {
    const grown = field.value.length - before.value.length;
    // Find the text that was typed or scanned into this field while the browser was printing, so that the app can
    // restore the field and handle the text as keystrokes. The field selects its text when it gets the focus. If the
    // text is still selected, nothing was typed, because typing would have replaced it.
    const isTyped = field.selectionStart === field.selectionEnd;
    const caught = isTyped ? field.value.slice(start ?? 0, (end ?? 0) + grown) : '';
    restore(before, false);
    return caught;
  };
}

/**
 * Moves the focus to a hidden field, which catches the text that is typed or scanned while the browser is printing.
 * Some scanners send a Tab after each code. Each Tab moves the focus to the next hidden field, so there have to be
 * several.
 */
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
    // The search field selects its whole text when it gets the focus again. Restore the selection that the user had
    // made.
    if (selection && selection[0] !== null) (focused as TypedField).setSelectionRange(...selection);
    return used.map(({ value }) => value).join('\n');
  };
}

/**
 * Adds hidden fields that catch the codes that the cashier scans while the browser is printing. During that time, the
 * page gets no keyboard events, but the typed text still arrives in a focused field. If a dialog is open, the fields go
 * into the topmost dialog, because a dialog takes the focus away from elements outside it.
 */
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
