/*
 * Shows the cart's total on a button and tells the parent when it is pressed; it starts no payment
 * itself. The button is enabled only if the parent's `disabled` input and the component's own
 * `canPay` check both allow it.
 */
import { booleanAttribute, Component, computed, inject, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';
import { AmountComponent } from '../../components/numbers/amount-component';
import { SpokenAmountComponent } from '../../components/numbers/spoken-amount-component';
import { CountedPipe } from '../../core/text/counted';
import { PendingProducts } from '../../sale/cart/adding/pending-products';
import { SaleCartService } from '../../sale/cart/sale-cart-service';

/**
 * The button that opens the payment page. It is disabled if the cart is empty or contains a price that isn't allowed,
 * such as a price below cost.
 */
@Component({
  selector: 'app-pay-button',
  template: `
    <ion-button
      id="pay-summary"
      expand="block"
      size="large"
      [disabled]="disabled() || !canPay()"
      (click)="chosen.emit()"
    >
      <span class="label">
        {{ 'Pay' | translate }}
        @if (withCount() && cart.totals().itemCount; as count) {
          <span class="count"> {{ count | counted: 'Item' : 'itm_s' }} </span>
        }
      </span>
      <app-amount [value]="cart.totals().total" />
    </ion-button>
    <app-spoken-amount [label]="'Total' | translate" [value]="cart.totals().total" />
  `,
  styles: `
    ion-button::part(native) {
      white-space: normal;
    }
    .label {
      flex: 1;
      text-align: start;
    }
    .count {
      font-size: var(--till-text-sm);
      font-weight: 400;
      white-space: nowrap;
    }
  `,
  imports: [AmountComponent, CountedPipe, IonButton, SpokenAmountComponent, TranslatePipe],
})
export class PayButtonComponent {
  protected readonly cart = inject(SaleCartService);
  private readonly pendingProducts = inject(PendingProducts);

  /**
   * Can only restrict further: with `false`, the button still stays disabled as long as `canPay`
   * is false. The transform lets a bare attribute count as true.
   */
  readonly disabled = input(false, { transform: booleanAttribute });
  readonly withCount = input(false, { transform: booleanAttribute });
  readonly chosen = output();

  /**
   * One refused line blocks the whole cart: with three lines of which one is refused,
   * `refusedLines.length` is 1 and the result is false.
   */
  protected readonly canPay = computed(
    () => this.pendingProducts.hasProducts() && this.cart.totals().refusedLines.length === 0,
  );
}
