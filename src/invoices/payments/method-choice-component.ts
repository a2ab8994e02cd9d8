/*
 * Shows the payment methods as radio buttons and passes the choice to the parent through the
 * `chosen` model. Each method is checked against two conditions: a card terminal on this device
 * for `SOFTPOS`, and a customer for the methods that need one. A method that fails either is
 * disabled, with a button to set up the terminal or a hint beside it. If both fail, the button
 * takes precedence.
 */
import { Component, inject, input, model, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';
import { PaymentMethodType } from '../../core/app-constants';
import { StorageService } from '../../core/storage/storage-service';
import { connectedTerminal } from '../../core/terminal/connected-terminal';
import { needsCustomer } from '../../payment/tender/offered-methods';
import { TerminalSetUp } from '../../payment/terminal/terminal-set-up';
import type { RegisterPaymentMethod } from '../../registers/register-types';

/**
 * Lets the cashier choose the payment method for a refund or a debt payment. Unlike in a sale, only one method can be
 * chosen.
 */
@Component({
  selector: 'app-method-choice',
  template: `
    <h3 id="method-choice">{{ 'Payment Method' | translate }}</h3>
    <ul role="radiogroup" aria-labelledby="method-choice">
      @for (method of methods(); track method.id) {
        <li role="presentation" [class.chosen]="method === chosen()">
          <label>
            <input
              type="radio"
              name="method-choice"
              [disabled]="disabled() || needsTerminal(method) || lacksCustomer(method)"
              [checked]="method === chosen()"
              (change)="chosen.set(method)"
            />
            {{ method.name | translate }}
          </label>
          @if (needsTerminal(method)) {
            <ion-button fill="clear" (click)="configureTerminal()">{{ 'Configure' | translate }}</ion-button>
          } @else if (lacksCustomer(method)) {
            <span class="hint">{{ 'This sale has no customer' | translate }}</span>
          }
        </li>
      }
    </ul>
  `,
  styleUrl: '../../payment/page/method-list.css',
  styles: `
    h3 {
      margin: var(--till-space-3) 0 var(--till-space-2);
      font-size: var(--till-text-lg);
      font-weight: 600;
    }
    li {
      display: flex;
      align-items: center;
      min-block-size: 3.25rem;
    }
    label {
      display: flex;
      flex: 1;
      align-items: center;
      gap: var(--till-space-3);
      padding: var(--till-space-3) var(--till-space-4);
      cursor: pointer;
    }
    .hint {
      padding-inline-end: var(--till-space-4);
      color: var(--till-danger);
      font-size: var(--till-text-sm);
    }
    .chosen {
      color: var(--till-accent-strong);
      font-weight: 600;
    }
  `,
  imports: [IonButton, TranslatePipe],
})
export class MethodChoiceComponent {
  private readonly terminalSetUp = inject(TerminalSetUp);
  /**
   * Read from the storage once, when the component is created. After that, only
   * `configureTerminal()` changes it, so a terminal connected elsewhere in the meantime isn't
   * noticed here.
   */
  private readonly hasTerminal = signal(connectedTerminal(inject(StorageService)) !== undefined);

  /**
   * The template tracks the methods by `id`, so the IDs must be unique within the list.
   */
  readonly methods = input.required<readonly RegisterPaymentMethod[]>();
  /**
   * Undefined until a method is chosen. The template compares by identity, so a parent that
   * presets a method must pass the very object from `methods`; an equal copy would leave every
   * button unchecked. The choice isn't cleared when its method becomes disabled or leaves the
   * list.
   */
  readonly chosen = model<RegisterPaymentMethod>();
  /**
   * Blocks the radio buttons only. The button that sets up the terminal stays usable.
   */
  readonly disabled = input(false);
  /** Whether the sale has a customer. Without one, no method can be chosen that changes the customer's account. */
  readonly hasCustomer = input(true);

  needsTerminal({ type }: RegisterPaymentMethod): boolean {
    // Without a terminal, a `SOFTPOS` method gives true and a cash method false. Reading the
    // signal here lets the template update once the terminal is set up.
    return type === PaymentMethodType.SOFTPOS && !this.hasTerminal();
  }

  lacksCustomer(method: RegisterPaymentMethod): boolean {
    return !this.hasCustomer() && needsCustomer(method);
  }

  async configureTerminal(): Promise<void> {
    // The result replaces the earlier state, so the radio button is enabled without reloading the
    // list. The method still has to be chosen by hand. If `open()` rejects, the state stays as it
    // was.
    this.hasTerminal.set(await this.terminalSetUp.open());
  }
}
