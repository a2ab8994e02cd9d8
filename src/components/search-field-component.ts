import { Component, ElementRef, input, model, output, viewChild } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { closeCircle, searchOutline } from 'ionicons/icons';
import { selectIfFocused } from './select-if-focused';

/**
 * A search field with a button that clears its text. When the field gets the focus, its text is selected, so that the
 * next typed or scanned text replaces it. On a tablet, the on-screen keyboard only opens when the user taps the field.
 * It stays closed if the field gets the focus in another way, for example when a dialog closes.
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

  /** A translated text that says what the user can search for. */
  readonly label = input.required<string>();
  readonly term = model('');
  /**
   * Emits the text when the user presses Enter or the search key of the on-screen keyboard. It also emits when a
   * scanner sends a line break after a code.
   */
  readonly submitted = output<string>();

  /**
   * Selects the text and submits it. If the next code is scanned while the search is still running, that code replaces
   * the selected text.
   */
  submit(field: HTMLInputElement): void {
    field.select();
    this.submitted.emit(field.value);
  }

  /**
   * Focuses the field and opens the on-screen keyboard. Only call this while a tap is being handled, because some
   * phones don't open the keyboard otherwise.
   */
  focus(): void {
    const field = this.field().nativeElement;
    field.inputMode = 'search';
    field.focus();
  }

  /**
   * Puts the typed text into the search field, in place of the old text, and focuses the field, so that it receives the
   * next keystrokes. Call this when the user has typed while no field had the focus.
   */
  receiveTyping(typed: string): void {
    const field = this.field().nativeElement;
    field.focus();
    if (!typed) return;
    field.value = typed;
    this.term.set(typed);
  }
}
