import { Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { AmountComponent } from '../components/numbers/amount-component';
import { TotalsComponent } from '../components/products/totals-component';
import { type Totals, totalsRows } from '../components/products/totals-rows';
import { PrecisionMath } from '../core/money/precision-math';
import { injectText } from '../core/text/inject-text';

interface QuotedUnits {
  readonly name: string;
  readonly quantity: number;
  /**
   * The price of one unit, without extras. It includes tax if the merchant's prices included tax when the quotation was
   * created.
   */
  readonly price: number;
}

export interface QuotedRow extends QuotedUnits {
  /** The extras for each unit of the product, such as 2 slices of cheese on each burger. */
  readonly extras: readonly QuotedUnits[];
}

@Component({
  selector: 'app-quoted-products',
  template: `
    <table>
      <thead>
        <tr>
          <th>{{ 'Product Name' | translate }}</th>
          <th>{{ 'Qty' | translate }}</th>
          <th>{{ 'Price' | translate }}</th>
          <th>{{ 'Total Price' | translate }}</th>
        </tr>
      </thead>
      <tbody>
        @for (row of shownRows(); track $index) {
          <tr [class.extra]="row.isExtra">
            <td>
              <bdi>{{ row.name }}</bdi>
            </td>
            <td>{{ row.quantity }}</td>
            <td><app-amount size="sm" [value]="row.price" /></td>
            <td><app-amount size="sm" [value]="totalOf(row)" /></td>
          </tr>
        }
      </tbody>
    </table>
    <app-totals [rows]="totalsRows()" />
  `,
  styles: `
    :host {
      display: block;
    }
    table {
      inline-size: 100%;
      margin-block-end: var(--till-space-3);
      border-collapse: collapse;
    }
    th {
      color: var(--till-text-muted);
      font-size: var(--till-text-sm);
      font-weight: 400;
    }
    th,
    td {
      padding-block: var(--till-space-2);
      padding-inline: var(--till-space-2) 0;
      border-block-end: 1px solid var(--till-border);
      text-align: end;
      vertical-align: top;
    }
    :is(th, td):first-child {
      padding-inline-start: 0;
      text-align: start;
      overflow-wrap: anywhere;
    }
    .extra td:first-child {
      padding-inline-start: var(--till-space-4);
      color: var(--till-text-muted);
    }
  `,
  imports: [AmountComponent, TotalsComponent, TranslatePipe],
})
export class QuotedProductsComponent {
  private readonly text = injectText();

  readonly rows = input.required<readonly QuotedRow[]>();
  readonly totals = input.required<Totals>();

  protected readonly totalsRows = computed(() => totalsRows(this.totals(), this.text));

  /**
   * The rows of the table, with the extras below each product. For 3 burgers with 2 slices of cheese each, the row of
   * the cheese has the quantity 6.
   */
  protected readonly shownRows = computed(() =>
    this.rows().flatMap(({ extras, ...line }) => [
      { ...line, isExtra: false },
      ...extras.map(({ name, quantity, price }) => {
        return { name, price, quantity: PrecisionMath.multiply(quantity, line.quantity), isExtra: true };
      }),
    ]),
  );

  protected totalOf({ price, quantity }: QuotedUnits): number {
    return PrecisionMath.multiply(price, quantity);
  }
}
