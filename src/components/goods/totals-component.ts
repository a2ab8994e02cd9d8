import { Component, input } from '@angular/core';
import { AmountComponent } from '../numbers/amount-component';
import type { Tone } from '../tone';

export interface TotalsRow {
  /** translated */
  readonly label: string;
  readonly amount: number;
  readonly tone?: Tone;
}

/** What adds up to an amount, and the amount itself: the last row, which the customer pays. */
@Component({
  selector: 'app-totals',
  template: `
    <dl>
      @for (row of rows(); track $index) {
        <div [class]="row.tone">
          <dt>{{ row.label }}</dt>
          <dd><app-amount [value]="row.amount" [size]="$last ? 'lg' : 'md'" /></dd>
        </div>
      }
    </dl>
  `,
  styleUrl: './totals-component.css',
  imports: [AmountComponent],
})
export class TotalsComponent {
  readonly rows = input.required<readonly TotalsRow[]>();
}
