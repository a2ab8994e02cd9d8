import { Component, effect, input, signal } from '@angular/core';
import { AmountComponent } from './amount-component';

/** How long an amount has to stay the same before screen readers say it. */
const PAUSE_MS = 1_500;

/**
 * Lets screen readers say an amount whenever it changes, such as the total of the cart. The component is invisible,
 * because the page shows the amount in another place. While the cashier scans one product after another, screen readers
 * stay silent, and say only the last total. An amount of 0 isn't said.
 */
@Component({
  selector: 'app-spoken-amount',
  template: `
    @if (spoken(); as amount) {
      {{ amount.label }} <app-amount [value]="amount.value" />
    }
  `,
  styles: `
    :host {
      position: absolute;
      clip-path: inset(50%);
    }
  `,
  imports: [AmountComponent],
  host: { 'aria-live': 'polite', 'aria-atomic': 'true' },
})
export class SpokenAmountComponent {
  /** The name of the amount, such as "Total", already translated. */
  readonly label = input.required<string>();
  readonly value = input.required<number>();

  protected readonly spoken = signal<{ label: string; value: number } | undefined>(undefined);

  constructor() {
    effect((onCleanup) => {
      const amount = { label: this.label(), value: this.value() };
      const timer = setTimeout(() => this.spoken.set(amount.value ? amount : undefined), PAUSE_MS);
      onCleanup(() => clearTimeout(timer));
    });
  }
}
