/*
 * Turns a prepared return into table rows and starts the payment from there. The units, the
 * refunds and the product names are matched by the ID of the invoice line, and the rows follow
 * whenever an input changes. The button shows the refund's own total instead of adding up the
 * rows. Pressing it opens the payment, and an outcome from there closes this modal and becomes its
 * result.
 */
import { Component, computed, inject, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';
import { AmountComponent } from '../../components/numbers/amount-component';
import { OverlayFrameComponent } from '../../components/overlays/overlay-frame-component';
import { OverlayRef } from '../../components/overlays/overlay-ref';
import { OverlayService } from '../../components/overlays/overlay-service';
import { UsageEvents } from '../../core/session/usage-events';
import { CountedPipe } from '../../core/text/counted';
import { openReturnPayment } from './payment/open-return-payment';
import type { PreparedReturn, ReturnOutcome } from './payment/prepared-return';
import { countUnits } from './refund/returned-units';
import { saleOf } from './refund/sale-facts';

/** Lists all chosen products with the refund for each line, before the cashier confirms the return. */
@Component({
  selector: 'app-return-summary',
  template: `
    <app-overlay-frame [heading]="'Return Summary' | translate">
      <p>{{ rows().length | counted: 'Item to return' : 'Items to return' }}</p>
      <table>
        <thead>
          <tr>
            <th scope="col">{{ 'Product' | translate }}</th>
            <th scope="col">{{ 'QTY' | translate }}</th>
            <th scope="col">{{ 'Total' | translate }}</th>
          </tr>
        </thead>
        <tbody>
          @for (row of rows(); track row.id) {
            <tr>
              <td>
                <bdi>{{ row.name }}</bdi>
              </td>
              <td>{{ row.quantity }}</td>
              <td><app-amount [value]="row.amount" /></td>
            </tr>
          }
        </tbody>
      </table>
      <ion-button mainAction id="return-from-summary" size="large" (click)="returnProduct()">
        {{ 'Return' | translate }}&nbsp;<app-amount [value]="prepared().refund.total" />
      </ion-button>
    </app-overlay-frame>
  `,
  styles: `
    p {
      margin: 0 0 var(--till-space-2);
      color: var(--till-text-muted);
    }
    table {
      inline-size: 100%;
      border-collapse: collapse;
    }
    th,
    td {
      padding: var(--till-space-3) var(--till-space-1);
      border-block-end: 1px solid var(--till-border);
      text-align: start;
    }
    th {
      color: var(--till-text-muted);
      font-size: var(--till-text-sm);
      font-weight: 600;
    }
    th:not(:first-child),
    td:not(:first-child) {
      text-align: end;
    }
    ion-button {
      flex: 1;
    }
  `,
  imports: [AmountComponent, CountedPipe, IonButton, OverlayFrameComponent, TranslatePipe],
})
export class ReturnSummaryModal {
  readonly overlay = inject<OverlayRef<ReturnOutcome>>(OverlayRef);
  private readonly overlays = inject(OverlayService);

  readonly prepared = input.required<PreparedReturn>();
  /** The names of the products. The keys are the IDs of the lines on the invoice. */
  readonly names = input.required<ReadonlyMap<number, string>>();

  /**
   * A line without a name still gets a row, with an empty name, and a line without a refund shows
   * 0. The rows keep the order of `units`, and the template tracks them by line ID, so each ID may
   * occur only once.
   */
  readonly rows = computed(() => {
    const { units, refund } = this.prepared();
    // `countUnits` gets a list with just this entry, so the quantity belongs to one row and not to
    // the whole return.
    return units.map((returned) => ({
      id: returned.lineId,
      name: this.names().get(returned.lineId) ?? '',
      quantity: countUnits([returned]),
      amount: refund.lines.get(returned.lineId) ?? 0,
    }));
  });

  constructor() {
    inject(UsageEvents).showScreen('ReturnSummary');
  }

  async returnProduct(): Promise<void> {
    // Read once, so that the sale's ID and the return that is paid out come from the same value.
    const prepared = this.prepared();
    const outcome = await openReturnPayment(this.overlays, saleOf(prepared.sold).id, prepared);
    // Without an outcome, the summary stays open and the cashier can press the button again.
    if (outcome) await this.overlay.close(outcome);
  }
}
