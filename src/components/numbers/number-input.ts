import { Directive, effect, ElementRef, inject, input, model } from '@angular/core';
import { selectIfFocused } from '../select-if-focused';
import { type NumberNotation, writePlain } from './number-notation';

/** A text field that holds a number, and no code. What is typed first replaces the number that stood there. */
@Directive({
  selector: 'input[appNumberInput]',
  exportAs: 'appNumberInput',
  host: {
    autocomplete: 'off',
    'data-number': '',
    '(focus)': 'beginTyping()',
    '(click)': 'selectOnce()',
    '(input)': 'read()',
    '(change)': 'isChangeUntold = false',
    '(keyup.enter)': 'tellChange()',
    '(blur)': 'leave()',
  },
})
export class NumberInput {
  private readonly field = inject<ElementRef<HTMLInputElement>>(ElementRef).nativeElement;

  readonly notation = input.required<NumberNotation>({ alias: 'appNumberInput' });
  readonly number = model.required<number | null>();

  /** Entered, but not typed in yet. */
  private isUntouched = false;
  /** The browser tells of no `change` where a script wrote a key, such as one that might have been a scanner's. */
  protected isChangeUntold = false;

  constructor() {
    effect(() => {
      // What is being typed stays as it is while it means the same number.
      if (this.notation().read(this.field.value).value !== this.number()) this.showValue();
    });
  }

  beginTyping(): void {
    this.isUntouched = true;
    this.showValue();
    selectIfFocused(this.field);
  }

  /** The tap that enters a field also sets the cursor, which ends a selection made on entering. */
  selectOnce(): void {
    if (this.isUntouched) this.field.select();
    this.isUntouched = false;
  }

  read(): void {
    this.isUntouched = false;
    this.isChangeUntold = true;
    const { text, value } = this.notation().read(this.field.value);
    if (text !== this.field.value) this.replaceText(text);
    this.number.set(value);
    // A key that was held back may be written only now that the field has been left.
    if (document.activeElement !== this.field) this.tellChange();
  }

  tellChange(): void {
    if (this.isChangeUntold) this.field.dispatchEvent(new Event('change', { bubbles: true }));
  }

  leave(): void {
    this.tellChange();
    this.showValue();
  }

  showValue(): void {
    const value = this.number();
    // Thousands are parted only while nobody types among them.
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
