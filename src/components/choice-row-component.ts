import { afterRenderEffect, Component, ElementRef, inject, input, output } from '@angular/core';
import { AmountComponent } from './numbers/amount-component';

export interface Choice<Value> {
  readonly value: Value;
  /** The label, already translated. */
  readonly label: string;
  readonly count?: number;
  readonly price?: number;
}

/**
 * Lets the user choose one of several buttons. If `look` is "chips" or "tabs", all buttons are in one row, which
 * scrolls sideways to the chosen button. If `look` is "wrapped", the buttons take as many rows as they need.
 */
@Component({
  selector: 'app-choice-row',
  template: `
    @for (choice of choices(); track choice.value) {
      <button
        type="button"
        [attr.aria-pressed]="choice.value === chosen()"
        (click)="chosenChange.emit(choice.value)"
      >
        {{ choice.label }}
        @if (choice.count !== undefined) {
          <span class="count">{{ choice.count }}</span>
        }
        @if (choice.price !== undefined) {
          <app-amount size="sm" [value]="choice.price" />
        }
      </button>
    }
    <ng-content />
  `,
  styleUrl: './choice-row-component.css',
  imports: [AmountComponent],
  host: { role: 'group', '[class]': 'look()', '[attr.aria-label]': 'label()' },
})
export class ChoiceRowComponent<Value> {
  readonly choices = input.required<readonly Choice<Value>[]>();
  readonly chosen = input<Value>();
  readonly chosenChange = output<Value>();
  readonly look = input<'chips' | 'tabs' | 'wrapped'>('chips');
  /**
   * The name that screen readers read for the group of buttons, such as "Connection type". Pass the translated text,
   * not a translation key.
   */
  readonly label = input<string>();

  private readonly row: HTMLElement = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  constructor() {
    afterRenderEffect(() => {
      // Don't scroll to the chosen button if the buttons wrap onto several lines (`look` is "wrapped"). All of them are
      // visible then, and `scrollIntoView` would only move the whole page.
      if (this.look() === 'wrapped') return;
      this.choices();
      this.chosen();
      this.row
        .querySelector('[aria-pressed=true]')
        ?.scrollIntoView({ block: 'nearest', inline: 'nearest', behavior: 'smooth' });
    });
  }
}
