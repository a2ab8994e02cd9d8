import { Component, computed, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';
import { BadgeComponent } from '../../components/badge-component';
import { DayTimeComponent } from '../../components/date-range/day-time-component';
import { AmountComponent } from '../../components/numbers/amount-component';
import { DocumentCardHeadComponent } from '../../components/page/document-card-head-component';
import type { PaymentKind } from '../../payment/record/payment-record';
import type { ListedInvoice } from '../listed-invoice';

/**
 * An invoice in the invoice list. It has buttons to print or share it, to return its products, and to receive money
 * that the customer still owes.
 */
@Component({
  selector: 'app-invoice-card',
  templateUrl: './invoice-card-component.html',
  styleUrls: ['../../components/page/card.css', './invoice-card-component.css'],
  imports: [
    AmountComponent,
    BadgeComponent,
    DayTimeComponent,
    DocumentCardHeadComponent,
    IonButton,
    TranslatePipe,
  ],
})
export class InvoiceCardComponent {
  readonly invoice = input.required<ListedInvoice>();
  readonly mayReceiveDebit = input(false);
  /**
   * The kind of payment that the cashier has started for this invoice but not finished: a return or a debt payment. The
   * card shows a reminder about it.
   */
  readonly openPayment = input<PaymentKind>();
  readonly isOffline = input(false);
  readonly isPrinting = input(false);
  readonly isSharing = input(false);

  readonly printed = output();
  readonly shared = output();
  readonly debitReceived = output();
  readonly returned = output();

  protected readonly isSale = computed(() => this.invoice().kind !== 'Return');
  protected readonly offersDebit = computed(
    () => this.mayReceiveDebit() && (this.invoice().debt > 0 || this.openPayment() === 'debit'),
  );
}
