import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject, input, model, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe } from '@ngx-translate/core';
import { informationCircleOutline } from 'ionicons/icons';
import { ClearButtonComponent } from '../../components/clear-button-component';
import { AmountComponent } from '../../components/numbers/amount-component';
import { AmountFieldComponent } from '../../components/numbers/amount-field-component';
import { PaymentMethodType } from '../../core/app-constants';
import { formatAmount } from '../../core/money/money-helpers';
import { UsageEvents } from '../../core/session/usage-events';
import { injectText } from '../../core/text/inject-text';
import type { PaymentMethod } from '../tender/offered-methods';
import {
  addCash,
  chooseMethod,
  enterAmount,
  newTender,
  type Tender,
  type TenderResult,
} from '../tender/tender';

/**
 * Lets the cashier choose how the customer pays: with one payment method, or with several methods and an amount for
 * each.
 */
@Component({
  selector: 'app-payment-methods',
  templateUrl: './payment-methods-component.html',
  styleUrls: ['./method-list.css', './payment-methods-component.css'],
  imports: [
    AmountComponent,
    AmountFieldComponent,
    ClearButtonComponent,
    IonButton,
    IonIcon,
    IonToggle,
    NgTemplateOutlet,
    TranslatePipe,
  ],
})
export class PaymentMethodsComponent {
  private readonly usage = inject(UsageEvents);
  private readonly text = injectText();

  protected readonly icons = { hint: informationCircleOutline };
  /**
   * The values of the banknotes and coins in riyals. The cashier taps on them to enter the cash that the customer hands
   * over.
   */
  protected readonly autoPayValue = [500, 100, 50, 20, 10, 5, 2, 1, 0.5, 0.25, 0.1];

  readonly tender = model.required<Tender>();
  readonly result = input.required<TenderResult>();
  readonly methods = input.required<readonly PaymentMethod[]>();
  readonly total = input.required<number>();
  readonly hasCustomer = input.required<boolean>();
  /** Whether this phone is set up as a card terminal. If it isn't, a button for the set-up is shown. */
  readonly hasTerminal = input.required<boolean>();
  /**
   * Whether this phone has a network connection. Without one, the phone can't be used as a card terminal, so the
   * cashier sees the hint "No internet".
   */
  readonly isOnline = input.required<boolean>();
  readonly configure = output();

  /** The cash that the customer hands over. Until the cashier enters an amount, the exact total is used. */
  readonly cash = computed(() => {
    const { cash } = this.tender();
    return cash === undefined ? this.total() : cash;
  });

  readonly rows = computed(() => {
    const tender = this.tender();
    const chosen = this.result().method;
    return this.methods().map((method) => {
      const isPost = method.type === PaymentMethodType.POST;
      const isPhone = method.type === PaymentMethodType.SOFTPOS;
      const needsTerminal = isPhone && !this.hasTerminal();
      const isChosen = !tender.isSplit && method.name === chosen?.name;
      const lacksCustomer = isPost && !isChosen && !this.hasCustomer();
      return {
        method,
        isPost,
        needsTerminal,
        isChosen,
        /** The reason why the payment method can't be used now, or an empty string. */
        problem: isPhone && !this.isOnline() ? 'No internet' : lacksCustomer ? 'Add Customer First' : '',
        isCash: method.type === PaymentMethodType.CASH,
        takesAmount: tender.isSplit && !isPost && !needsTerminal,
        amount: tender.amounts[method.name] ?? null,
      };
    });
  });

  readonly tooLittleCash = computed(() => {
    if (this.result().missing === 0) return '';
    return `${this.text('Amount should be at least')} ${formatAmount(this.total())} ${this.text('SAR')}`;
  });

  choose(method: PaymentMethod): void {
    this.usage.log('payment_method', { name: method.name, action: 'select' });
    this.tender.update((tender) => chooseMethod(tender, method));
  }

  changeMultiPay(isSplit: boolean): void {
    if (isSplit) this.usage.log('payment_method', { name: 'multiPay', action: 'select' });
    this.tender.set({ ...newTender, isSplit });
  }

  setCash(cash: number | null): void {
    this.tender.update((tender) => ({ ...tender, cash }));
  }

  addCash(amount: number): void {
    this.tender.update((tender) => addCash(tender, amount));
  }

  enterAmount(method: PaymentMethod, amount: number | null): void {
    this.tender.update((tender) => enterAmount(tender, method, amount));
  }
}
