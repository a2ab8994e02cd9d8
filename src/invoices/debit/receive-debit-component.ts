import { Component, computed, inject, input, resource, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { checkmarkCircleOutline, cloudOfflineOutline } from 'ionicons/icons';
import type { SalePayment } from '../../calc/service-common/pos-invoice/sale-request';
import { AmountComponent } from '../../components/numbers/amount-component';
import { AmountFieldComponent } from '../../components/numbers/amount-field-component';
import { OverlayRef } from '../../components/overlays/overlay-ref';
import { SkeletonComponent } from '../../components/skeleton-component';
import { StateComponent } from '../../components/state-component';
import { PaymentMethodType } from '../../core/app-constants';
import { answerOf } from '../../core/http/answer-of';
import { roundAmount } from '../../core/money/money-helpers';
import { PrecisionMath } from '../../core/money/precision-math';
import { ApiFamily } from '../../core/session/api-family';
import { LocalKey } from '../../core/storage/storage-keys';
import { StorageService } from '../../core/storage/storage-service';
import { CardTerminalService } from '../../core/terminal/card-terminal-service';
import { injectText } from '../../core/text/inject-text';
import { withErrorLog } from '../../core/with-error-log';
import { PaymentDialog } from '../../payment/page/payment-dialog';
import { terminalShare } from '../../payment/tender/tender';
import { chargesOnDevice, SurepaySwitchComponent } from '../../payment/terminal/surepay-switch-component';
import { RegisterService } from '../../registers/register-service';
import type { RegisterPaymentMethod } from '../../registers/register-types';
import { InvoiceHttpService } from '../invoice-http-service';
import { InvoicePaymentFrame } from '../payments/invoice-payment-frame';
import { MethodChoiceComponent } from '../payments/method-choice-component';
import { DebitPaymentService } from './debit-payment-service';
import { buildDebitRequest, debitAmountOf, type SaleToPayOff } from './debit-request';

type DebitPayment = SalePayment & { readonly PaymentMethod: RegisterPaymentMethod };

/**
 * The dialog in which the cashier receives money from a customer who still owes something for a sale. The customer can
 * pay the whole debt or a part of it.
 */
@Component({
  selector: 'app-receive-debit',
  templateUrl: './receive-debit-component.html',
  styleUrl: '../payments/invoice-payment.css',
  imports: [
    AmountComponent,
    AmountFieldComponent,
    InvoicePaymentFrame,
    IonButton,
    IonSpinner,
    MethodChoiceComponent,
    SkeletonComponent,
    StateComponent,
    SurepaySwitchComponent,
    TranslatePipe,
  ],
})
export class ReceiveDebitComponent {
  private readonly overlay = inject(OverlayRef);
  private readonly invoices = inject(InvoiceHttpService);
  private readonly registers = inject(RegisterService);
  private readonly debits = inject(DebitPaymentService);
  private readonly terminals = inject(CardTerminalService);
  private readonly storage = inject(StorageService);
  private readonly apiFamily = inject(ApiFamily);
  private readonly text = injectText();

  protected readonly icons = { failed: cloudOfflineOutline, settled: checkmarkCircleOutline };

  readonly invoiceId = input.required<number>();
  readonly number = input.required<string>();
  private readonly saleId = computed(() => String(this.invoiceId()));
  protected readonly dialog = new PaymentDialog(this.debits, this.saleId, () => this.overlay.close());

  /**
   * The sale, and this device's register with its payment methods. The dialog calculates the debt from the sale instead
   * of using the debt in the invoice list, because the list doesn't always subtract returned products.
   */
  protected readonly loaded = withErrorLog(
    resource({
      params: () => this.invoiceId(),
      loader: async ({ params: id }) => {
        const registerId = this.storage.getItem(LocalKey.registerId) ?? '';
        const [sale, register] = await Promise.all([
          this.findSale(id),
          answerOf(this.registers.getRegister(registerId)),
          this.debits.recover(),
        ]);
        return { sale, register };
      },
    }),
  );
  readonly debitAmount = computed(() =>
    this.loaded.hasValue() ? roundAmount(debitAmountOf(this.loaded.value().sale)) : 0,
  );
  readonly paymentMethods = computed(() => {
    const register = this.loaded.hasValue() ? this.loaded.value().register : undefined;
    return (register?.PaymentMethodToRegisters ?? [])
      .map(({ PaymentMethod: method }) => method)
      .filter(({ type }) => type !== PaymentMethodType.SOFTPOS || this.terminals.canBeTerminal);
  });

  readonly amount = signal<number | null>(null);
  readonly received = computed(() => this.amount() ?? 0);
  readonly method = signal<RegisterPaymentMethod | undefined>(undefined);
  /**
   * Whether this device charges the customer's card with its built-in card terminal. The cashier switches this off if
   * the customer pays at another terminal of the shop.
   */
  readonly surepay = chargesOnDevice(this.dialog);
  readonly payments = computed((): DebitPayment[] => {
    const method = this.method();
    return method ? [{ PaymentMethod: method, amount: this.received() }] : [];
  });

  readonly amountError = computed(() =>
    this.received() > this.debitAmount() ? this.text('Should not be greater than debit amount') : '',
  );
  readonly remaining = computed(() =>
    Math.max(0, PrecisionMath.subtract(this.debitAmount(), this.received())),
  );
  /** A message that tells the cashier what to enter before the payment can start. Empty if nothing is missing. */
  readonly missingInput = computed(() => {
    if (this.received() <= 0) return this.text('Enter the amount to pay');
    return this.method() ? '' : this.text('Choose a payment method');
  });
  readonly isPayable = computed(() => !this.missingInput() && !this.amountError() && !this.dialog.paying());

  async onPay(): Promise<void> {
    const [payment] = this.payments();
    if (!payment || !this.isPayable()) return;
    await this.dialog.pay(() => this.pay(payment));
    // If the card was declined, the payment is still `prepared` and has no charges. The terminal has already shown the
    // reason, so close the dialog.
    const record = this.dialog.payment()?.record;
    if (record?.state === 'prepared' && record.charges.length === 0) await this.overlay.cancel();
  }

  /**
   * Charges the customer. Loads the sale again first, because another device may have recorded a payment or a return in
   * the meantime, and the customer may owe less.
   */
  private async pay(payment: DebitPayment): Promise<void> {
    const sale = await this.findSale(this.invoiceId());
    this.loaded.update((loaded) => loaded && { ...loaded, sale });
    if (this.amountError() || !this.loaded.hasValue()) return;
    const { register } = this.loaded.value();
    const { PaymentMethod: method, amount } = payment;
    const request = buildDebitRequest(sale, { amount, method, register }, crypto.randomUUID());
    const card = terminalShare([payment], this.terminals.isPaymentDevice && this.surepay());
    await this.debits.pay(this.saleId(), request, card);
  }

  private async findSale(id: number): Promise<SaleToPayOff> {
    const sale = this.apiFamily.isNewer
      ? (await answerOf(this.invoices.getSellAndReturnInvoicesByInvoiceId(id))).data
      : await answerOf(this.invoices.getPosInvoiceById(id));
    if (debitAmountOf(sale) <= 0) this.debits.markPaidOff(id);
    return sale;
  }
}
