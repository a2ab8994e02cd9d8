import { booleanAttribute, Component, input } from '@angular/core';
import { AmountComponent } from '../numbers/amount-component';
import type { Tone } from '../tone';

export interface TotalsRow {
  /** translated */
  readonly label: string;
  /** translated; what the amount includes */
  readonly note?: string;
  readonly amount: number;
  readonly tone?: Tone;
}

/**
 * What adds up to an amount, and the amount itself: the last row, which the customer pays. Content, such as
 * a field for a discount, stands below the first one.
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
  /** The amount itself stands elsewhere. */
  readonly withoutTotal = input(false, { transform: booleanAttribute });
}
