import { booleanAttribute, Component, input } from '@angular/core';
import { AmountComponent } from '../numbers/amount-component';
import type { Tone } from '../tone';

export interface TotalsRow {
  /** The label, already translated. */
  readonly label: string;
  /** A note about the amount, such as "Tax Inclusive", already translated. */
  readonly note?: string;
  readonly amount: number;
  readonly tone?: Tone;
}

/**
 * Shows how a total is calculated. The last row is the total, unless `withoutTotal` is set. Elements that the parent
 * puts between `<app-totals>` and `</app-totals>`, such as a field for a discount, are shown below the first row.
 */
@Component({
  selector: 'app-totals',
  template: `
    <dl>
      @for (row of rows(); track $index) {
        <div [class]="row.tone">
          <dt>
            <bdi>{{ row.label }}</bdi>
            @if (row.note) {
              &ngsp;<small>{{ row.note }}</small>
            }
          </dt>
          <dd><app-amount [value]="row.amount" [size]="$last && !withoutTotal() ? 'lg' : 'md'" /></dd>
        </div>
        @if ($first) {
          <ng-content />
        }
      }
    </dl>
  `,
  styleUrl: './totals-component.css',
  imports: [AmountComponent],
  host: { '[class.with-total]': '!withoutTotal()' },
})
export class TotalsComponent {
  readonly rows = input.required<readonly TotalsRow[]>();
  /**
   * Set this if `rows` doesn't contain the total, because the page shows the total in another place. Otherwise, the
   * last row counts as the total and is shown in large print.
   */
  readonly withoutTotal = input(false, { transform: booleanAttribute });
}
