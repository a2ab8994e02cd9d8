import { Component, computed, effect, input, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { cardOutline, cashOutline, cloudOfflineOutline, helpCircleOutline } from 'ionicons/icons';
import { AmountComponent } from '../../components/numbers/amount-component';
import { formatAmount } from '../../core/money/money-helpers';
import type { OpenPayment } from '../record/payment-driver';
import { isAttempt, missingAmount } from '../record/payment-record';
import type { PaymentDialog } from './payment-dialog';

/** After this long the cashier may say that the terminal does nothing any more. */
const SLOW_TERMINAL_MS = 20_000;

/** What is said differently of money for an earlier sale, and of money that goes back. */
const texts = {
  sale: {
    sending: 'The sale is being stored',
    waiting: 'The sale is sent again by itself until it is stored, and is stored only once.',
    goOn: 'Next customer',
    giveBack: 'The card terminal has taken it, and nothing was sold for it.',
    title: 'Give back {{amount}}',
    done: 'Given back',
  },
  debit: {
    sending: 'The payment is being stored',
    waiting: 'The payment is sent again by itself until it is stored, and is stored only once.',
    goOn: 'Close',
    giveBack: 'The card terminal has taken it, but the payment was refused.',
    title: 'Give back {{amount}}',
    done: 'Given back',
  },
  return: {
    sending: 'The return is being stored',
    waiting: 'The return is sent again by itself until it is stored. Only then hand out cash.',
    goOn: 'Close',
    giveBack: 'The card terminal has paid back more than the returned goods had cost.',
    title: 'Take back {{amount}}',
    done: 'Taken back',
  },
};

/** Until a phone has charged the card nothing is sold. */
const attemptTexts = {
  sending: 'The card payment is being prepared',
  waiting: 'The card has not been charged. The till tries again by itself.',
  goOn: 'Pay another way',
};

/** A payment device charges cards for the till, but pays none back for it. */
const byHandTexts = {
  title: 'Give back {{amount}} on the card terminal',
  giveBack: 'The return is stored, but the card doesn’t get its money by itself.',
  done: 'Given back',
};

/** What happens to a payment after the tap on Pay, and what the cashier can do about it. */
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
  private readonly matter = computed(() => this.dialog().matter());

  protected readonly texts = computed(() => {
    const { record } = this.payment();
    if (this.state() === 'refundByHand') return { ...texts.return, ...byHandTexts };
    return isAttempt(record) ? { ...texts.sale, ...attemptTexts } : texts[record.kind];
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
