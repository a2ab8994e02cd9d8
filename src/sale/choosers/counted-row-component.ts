import { Component, input, model } from '@angular/core';
import { AmountComponent } from '../../components/numbers/amount-component';
import { QuantityStepperComponent } from '../../components/numbers/quantity-stepper-component';

/**
 * Shows a name, a price, and a stepper with which the cashier changes a quantity. Content that a parent component puts
 * inside this element, such as a button, replaces the stepper.
 */
@Component({
  selector: 'app-counted-row',
  template: `
    <div class="texts">
      <div class="name">
        <bdi>{{ name() }}</bdi>
      </div>
      <app-amount size="sm" [value]="price()" />
      @if (note(); as note) {
        <div class="note">{{ note }}</div>
      }
    </div>
    <ng-content>
      <app-quantity-stepper whole [label]="name()" [max]="max()" [(value)]="count" />
    </ng-content>
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      gap: var(--till-space-3);
      padding-block: var(--till-space-2);
      border-block-end: 1px solid var(--till-border);
    }
    .texts {
      flex: 1;
      min-inline-size: 0;
    }
    .name {
      font-weight: 600;
      line-height: 1.3;
      overflow-wrap: anywhere;
    }
    .note {
      color: var(--till-text-muted);
      font-size: var(--till-text-sm);
      line-height: 1.3;
    }
  `,
  imports: [AmountComponent, QuantityStepperComponent],
})
export class CountedRowComponent {
  readonly name = input.required<string>();
  readonly price = input.required<number>();
  /** The translated reason why the cashier can't increase the quantity any further. */
  readonly note = input('');
  readonly max = input(Infinity);
  readonly count = model<number | null>(0);
}
