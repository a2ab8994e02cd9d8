import { Component, input, model } from '@angular/core';
import { ListRowComponent } from '../../components/list-row-component';
import { AmountComponent } from '../../components/numbers/amount-component';
import { QuantityStepperComponent } from '../../components/numbers/quantity-stepper-component';

/** Something with a price, to be counted in whole pieces. */
@Component({
  selector: 'app-counted-row',
  template: `
    <app-list-row still [heading]="name()">
      <app-amount size="sm" [value]="price()" />
      @if (note(); as note) {
        <span class="note">{{ note }}</span>
      }
      <app-quantity-stepper end whole [label]="name()" [max]="max()" [(value)]="count" />
    </app-list-row>
  `,
  styles: `
    :host {
      display: block;
    }
    .note {
      display: block;
      color: var(--till-text-muted);
      font-size: var(--till-text-sm);
      line-height: 1.3;
    }
  `,
  imports: [AmountComponent, ListRowComponent, QuantityStepperComponent],
})
export class CountedRowComponent {
  readonly name = input.required<string>();
  readonly price = input.required<number>();
  /** translated; why there can't be more */
  readonly note = input('');
  readonly max = input(Infinity);
  readonly count = model<number | null>(0);
}
