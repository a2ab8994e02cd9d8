import { Component, ElementRef, input, model, output, viewChild } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { closeCircle, searchOutline } from 'ionicons/icons';
import { selectIfFocused } from './select-if-focused';

/**
 * One line to search in, with a button that empties it. A tablet opens its keyboard for a tap, and not because the
 * focus comes back from a dialog. What is typed after that replaces what stood there.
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

  /** translated; says what is searched */
  readonly label = input.required<string>();
  readonly term = model('');
  /** by Enter, the keyboard's search key or a scanner's line end */
  readonly submitted = output<string>();

  /** What is typed next takes the place of this: a scanner's next code may come before there is an answer. */
  submit(field: HTMLInputElement): void {
    field.select();
    this.submitted.emit(field.value);
  }

  /** By a tap. */
  focus(): void {
    const field = this.field().nativeElement;
    field.inputMode = 'search';
    field.focus();
  }

  /** What is being typed elsewhere goes on here, in place of what stood here. */
  receiveTyping(typed: string): void {
    const field = this.field().nativeElement;
    field.focus();
    if (!typed) return;
    field.value = typed;
    this.term.set(typed);
  }
}
