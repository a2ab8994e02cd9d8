import { Component, ElementRef, input, model, output, viewChild } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { closeCircle, searchOutline } from 'ionicons/icons';
import { selectIfFocused } from './select-if-focused';

/**
 * A search field with a button that clears it. On a tablet, the on-screen keyboard only opens when the user taps the
 * field, not when a closing dialog returns the focus to it. The text is selected on focus, so that the next input
 * replaces it.
 */
@Component({
  selector: 'app-search-field',
  template: `
    <ion-icon [icon]="icons.search" aria-hidden="true" />
    <input
      #field
      type="search"
      inputmode="none"
      enterkeyhint="search"
      autocomplete="off"
      autocapitalize="off"
      spellcheck="false"
      [attr.aria-label]="label()"
      [placeholder]="label()"
      [value]="term()"
      (pointerdown)="field.inputMode = 'search'"
      (focus)="selectIfFocused(field)"
      (blur)="field.inputMode = 'none'"
      (input)="term.set(field.value)"
      (keydown.enter)="submit(field)"
    />
    @if (term()) {
      <button type="button" [attr.aria-label]="'Clear' | translate" (click)="term.set('')">
        <ion-icon [icon]="icons.clear" aria-hidden="true" />
      </button>
    }
  `,
  styleUrl: './search-field-component.css',
  imports: [IonIcon, TranslatePipe],
  host: { '(click)': 'focus()' },
})
export class SearchFieldComponent {
  protected readonly selectIfFocused = selectIfFocused;
  protected readonly icons = { clear: closeCircle, search: searchOutline };
  private readonly field = viewChild.required<ElementRef<HTMLInputElement>>('field');

  /** What the user can search for, already translated. */
  readonly label = input.required<string>();
  readonly term = model('');
  /**
   * Emits the text when the user presses Enter or the search key, or when a scanner ends its code with a line break.
   */
  readonly submitted = output<string>();

  /**
   * Selects the text, so that the next input replaces it. A scanner may send its next code before the search is done.
   */
  submit(field: HTMLInputElement): void {
    field.select();
    this.submitted.emit(field.value);
  }

  /** Focuses the field and opens the on-screen keyboard. Only call this when the user has tapped something. */
  focus(): void {
    const field = this.field().nativeElement;
    field.inputMode = 'search';
    field.focus();
  }

  /**
   * Moves text that the user has typed outside of any field into this one, where it replaces the old text. The next
   * keystrokes also go here.
   */
  receiveTyping(typed: string): void {
    const field = this.field().nativeElement;
    field.focus();
    if (!typed) return;
    field.value = typed;
    this.term.set(typed);
  }
}
