import { Component, computed, effect, inject, input, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { cardOutline, cashOutline, cloudOfflineOutline, helpCircleOutline } from 'ionicons/icons';
import { AmountComponent } from '../../components/numbers/amount-component';
import { formatAmount } from '../../core/money/money-helpers';
import { CardTerminalService } from '../../core/terminal/card-terminal-service';
import type { OpenPayment } from '../record/payment-driver';
import { isUnchargedPhoneSale, missingAmount } from '../record/payment-record';
import type { PaymentDialog } from './payment-dialog';

/** How long the app waits for the card terminal before it shows the button "Card terminal not responding". */
const SLOW_TERMINAL_MS = 20_000;

/** The texts that differ between a sale, a debt payment and a return. */
const texts = {
  sale: {
    sending: 'The sale is being sent',
    waiting: 'You can go on. The app keeps sending the sale and records it only once.',
    goOn: 'Next customer',
    giveBack: 'The card was charged, but the sale was not made.',
    title: 'Give {{amount}} SAR back to the customer',
    done: 'Money given back',
  },
  debit: {
    sending: 'The payment is being sent',
    waiting: 'You can go on. The app keeps sending the payment and records it only once.',
    goOn: 'Close',
    giveBack: 'The card was charged, but the payment could not be recorded.',
    title: 'Give {{amount}} SAR back to the customer',
    done: 'Money given back',
  },
  return: {
    sending: 'The return is being sent',
    waiting: 'Don’t hand out cash yet. The app keeps sending the return until it is recorded.',
    goOn: 'Close',
    giveBack: 'The card was refunded more than is due.',
    title: 'Take {{amount}} SAR back from the customer',
    done: 'Customer has paid it back',
  },
};

/**
 * When the customer pays for a sale by holding the card to this phone, the app shows these texts until the card has
 * been charged. The texts in `texts.sale` would be wrong until then, because they say that the cashier can go on to the
 * next customer.
 */
const attemptTexts = {
  sending: 'The card payment is being prepared',
  waiting: 'The card has not been charged yet. The app keeps trying.',
  goOn: 'Pay another way',
};

/**
 * Texts that ask the cashier to refund the card by hand. They are shown if the card terminal is built into the device,
 * because the app can charge cards on such a terminal but can't refund them.
 */
const byHandTexts = {
  title: 'Refund {{amount}} SAR on the card terminal',
  giveBack: 'The return is recorded, but the card is not refunded automatically.',
  done: 'Money given back',
};

/**
 * This text is shown if a sale or a debt payment was recorded, but the card was charged too much. For example, the card
 * was charged, the back end refused the sale, and the customer then paid for the same cart in cash.
 */
const overchargedTexts = { giveBack: 'The card was charged more than is due.' };

/** Shows what is happening to a payment after the tap on Pay, and what the cashier can do about it. */
@Component({
  selector: 'app-payment-progress',
  templateUrl: './payment-progress-component.html',
  styleUrl: './payment-progress-component.css',
  imports: [AmountComponent, IonButton, IonIcon, IonSpinner, TranslatePipe],
  host: { role: 'status' },
})
export class PaymentProgressComponent {
  protected readonly icons = {
    card: cardOutline,
    question: helpCircleOutline,
    noAnswer: cloudOfflineOutline,
    money: cashOutline,
  };

  readonly payment = input.required<OpenPayment<unknown, { readonly number?: string }>>();
  readonly dialog = input.required<PaymentDialog<unknown, { readonly number?: string }>>();
  private readonly terminals = inject(CardTerminalService);
  private readonly matter = computed(() => this.dialog().task());

  protected readonly texts = computed(() => {
    const { record } = this.payment();
    if (this.state() === 'refundByHand') return { ...texts.return, ...byHandTexts };
    if (isUnchargedPhoneSale(record)) return { ...texts.sale, ...attemptTexts };
    if (record.kind === 'return') return texts.return;
    const isOvercharged = record.state === 'stored' || record.state === 'sent';
    return {
      ...texts[record.kind],
      ...(isOvercharged && overchargedTexts),
      // The money goes back onto the card. If the cashier gave cash instead, the drawer would be short.
      ...(this.terminals.isPaymentDevice && { title: byHandTexts.title }),
    };
  });
  readonly state = computed(() => this.matter()?.type ?? this.payment().activity);
  readonly riyals = computed(() => (this.matter()?.amount ?? missingAmount(this.payment().record)) / 100);
  readonly amount = computed(() => formatAmount(this.riyals()));
  readonly isTerminalSlow = signal(false);

  constructor() {
    effect((onCleanup) => {
      this.isTerminalSlow.set(false);
      if (this.state() !== 'charging') return;
      const timer = setTimeout(() => this.isTerminalSlow.set(true), SLOW_TERMINAL_MS);
      onCleanup(() => clearTimeout(timer));
    });
  }
}
