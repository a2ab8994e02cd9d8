export type TypedField = HTMLInputElement | HTMLTextAreaElement;

/** A field as it was before a key. */
export interface FieldState {
  readonly field: TypedField;
  readonly value: string;
  readonly selection: readonly [number | null, number | null];
}

/** The innermost: a button of Ionic's has another one inside. */
export function focusedElement(): Element | null {
  let focused = document.activeElement;
  while (focused?.shadowRoot?.activeElement) focused = focused.shadowRoot.activeElement;
  return focused;
}

/** It can be typed into, whatever that writes. */
export function isTyped(element: Element | null): element is TypedField {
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

/** Without a word to the app, if it hasn't heard of a change. */
export function restore({ field, value, selection }: FieldState, isHeard: boolean): void {
  if (field.value === value) return;
  field.value = value;
  if (isHeard) tell(field);
  if (selection[0] !== null && focusedElement() === field) field.setSelectionRange(...selection);
}

/** Writes a text where the field's cursor was, or over what was selected, as keystrokes would have done it. */
export function writeInto({ field, value, selection }: FieldState, text: string): void {
  const [start, end] = [selection[0] ?? value.length, selection[1] ?? value.length];
  const room = field.maxLength < 0 ? Infinity : field.maxLength - value.length + end - start;
  const written = text.slice(0, Math.max(0, room));
  field.value = value.slice(0, start) + written + value.slice(end);
  // Fields for e-mail addresses have no cursor that a script may set.
  if (selection[0] !== null) field.setSelectionRange(start + written.length, start + written.length);
  tell(field);
}

export function tell(field: TypedField): void {
  field.dispatchEvent(new Event('input', { bubbles: true }));
}

/**
 * While the browser prints, the page hears of no key, though a field that has the focus takes it. Gives what ends
 * that: it tells what was typed, and leaves everything as it was.
 */
export function catchKeys(field?: TypedField): () => string {
  const focused = focusedElement();
  const catcher = field ?? hiddenField();
  catcher.focus();
  const before = stateOf(catcher);
  const [start, end] = before.selection;
  return () => {
    const grown = catcher.value.length - before.value.length;
    // What was selected still is, unless a key has taken its place.
    const isTyped = catcher.selectionStart === catcher.selectionEnd;
    const caught = isTyped ? catcher.value.slice(start ?? 0, (end ?? 0) + grown) : '';
    restore(before, false);
    if (catcher !== field) {
      catcher.remove();
      if (focused instanceof HTMLElement) focused.focus();
    }
    return caught;
  };
}

/** An open dialog would take the focus back from whatever lies outside. */
function hiddenField(): TypedField {
  const dialogs = document.querySelectorAll(
    'ion-modal, ion-popover, ion-alert, ion-action-sheet, ion-loading',
  );
  const field = document.createElement('input');
  field.inputMode = 'none';
  field.ariaHidden = 'true';
  field.style.cssText = 'position: fixed; opacity: 0; pointer-events: none';
  (Array.from(dialogs).at(-1) ?? document.body).append(field);
  return field;
}
