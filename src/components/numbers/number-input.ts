import { Directive, effect, ElementRef, inject, input, model } from '@angular/core';
import { selectIfFocused } from '../select-if-focused';
import { type NumberNotation, writePlain } from './number-notation';

/**
 * Makes a text field accept only numbers. When the field gets the focus, the next keystroke replaces the old number. If
 * a scanner sends a barcode while the field has the focus, the app keeps the barcode out of the field.
 */
@Directive({
  selector: 'input[appNumberInput]',
  exportAs: 'appNumberInput',
  host: {
    autocomplete: 'off',
    'data-number': '',
    '(focus)': 'beginTyping()',
    '(click)': 'selectOnce()',
    '(input)': 'read()',
    '(change)': 'hasUnreportedChange = false',
    '(keyup.enter)': 'fireChange()',
    '(blur)': 'leave()',
  },
})
export class NumberInput {
  private readonly field = inject<ElementRef<HTMLInputElement>>(ElementRef).nativeElement;

  readonly notation = input.required<NumberNotation>({ alias: 'appNumberInput' });
  readonly number = model.required<number | null>();

  /**
   * Whether the field has the focus but hasn't been clicked or typed into yet. The first click selects the whole
   * number, and later clicks only move the cursor.
   */
  private isUntouched = false;
  /**
   * Whether the value has changed since the last `change` event. The browser only fires this event for text that the
   * user has typed. But the app sometimes intercepts keystrokes, to check whether a scanner sent them, and writes the
   * text into the field later. In this case, this directive has to fire the event.
   */
  protected hasUnreportedChange = false;

  constructor() {
    effect(() => {
      // Keep the typed text if its value already equals `number`. Otherwise the user couldn't type "1.5", because "1."
      // would be replaced by "1".
      if (this.notation().read(this.field.value).value !== this.number()) this.showValue();
    });
  }

  beginTyping(): void {
    this.isUntouched = true;
    this.showValue();
    selectIfFocused(this.field);
  }

  /**
   * Selects the text at the first tap. This is needed because a tap into the field also places the cursor, which
   * removes the selection that was made on focus.
   */
  selectOnce(): void {
    if (this.isUntouched) this.field.select();
    this.isUntouched = false;
  }

  read(): void {
    this.isUntouched = false;
    this.hasUnreportedChange = true;
    const { text, value } = this.notation().read(this.field.value);
    if (text !== this.field.value) this.replaceText(text);
    this.number.set(value);
    // `ScannerTyping` holds back keystrokes until it is clear that no scanner sent them. If the user has left the field
    // by then, the browser fires no `change` event, so fire it here. Format the number only after all these keystrokes
    // have been written, because each of them is added to the text in the field.
    if (document.activeElement !== this.field) {
      this.fireChange();
      queueMicrotask(() => this.showValue());
    }
  }

  fireChange(): void {
    if (this.hasUnreportedChange) this.field.dispatchEvent(new Event('change', { bubbles: true }));
  }

  leave(): void {
    this.fireChange();
    this.showValue();
  }

  showValue(): void {
    const value = this.number();
    // While the field has the focus, show "1500" instead of "1,500", because the comma gets in the way of typing.
    const write = document.activeElement === this.field ? writePlain : this.notation().write;
    this.field.value = value === null ? '' : write(value);
  }

  private replaceText(text: string): void {
    const charactersAfterCursor = this.field.value.length - (this.field.selectionEnd ?? 0);
    this.field.value = text;
    const cursor = Math.max(0, text.length - charactersAfterCursor);
    this.field.setSelectionRange(cursor, cursor);
  }
}
