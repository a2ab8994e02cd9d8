/*
 * Lays out the cart panel: messages and cart lines above, then a footer with a progress bar, an
 * expandable total and the actions. It holds no cart state of its own; the template reads signals
 * from injected services, so a change in the cart shows up here without any call from the parent.
 * Choosing a line and pressing Pay are only passed on as outputs, whereas quoting and selling a
 * missed product go straight to a service. While products are still awaited, both Quote and Pay
 * are disabled, so neither starts from a cart that is about to change.
 */
import { Component, computed, inject, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonProgressBar } from '@ionic/angular/ion-progress-bar';
import { TranslatePipe } from '@ngx-translate/core';
import { Store } from '@ngxs/store';
import { chevronDownOutline } from 'ionicons/icons';
import { AmountComponent } from '../../components/numbers/amount-component';
import { SteadyHeightComponent } from '../../components/page/steady-height-component';
import { PosSettingKey } from '../../core/app-constants';
import { isSettingOn } from '../../core/settings/is-setting-on';
import { OnboardBannerComponent } from '../../payment/onboarding/onboard-banner-component';
import { QuoteCartService } from '../../quotations/create/quote-cart-service';
import { MissedProductsComponent } from '../../sale/cart/adding/missed-products-component';
import { PendingProducts } from '../../sale/cart/adding/pending-products';
import type { CartLine } from '../../sale/cart/cart-line';
import { SaleCartService } from '../../sale/cart/sale-cart-service';
import { SharedState } from '../../state/shared-state';
import { ProductScanner } from '../product-scanner';
import { PayButtonComponent } from './pay-button-component';
import { SummaryLinesComponent } from './summary-lines-component';
import { SummaryTotalsComponent } from './summary-totals-component';

/** The cart beside the products on a tablet. A tap on the total shows how it is calculated. */
@Component({
  selector: 'app-invoice-summary',
  template: `
    <app-steady-height>
      <app-onboard-banner displayConnection />
    </app-steady-height>
    <div class="products" data-messages>
      <h2>{{ 'Products Summary' | translate }}</h2>
      <app-summary-lines class="ion-content-scroll-host" (chosen)="lineChosen.emit($event)" />
    </div>
    <app-missed-products (chosen)="scanner.sellMissed($event)" />
    <footer data-buttons>
      @if (pendingProducts.areAwaited()) {
        <ion-progress-bar type="indeterminate" [attr.aria-label]="'Loading...' | translate" />
      }
      <details>
        <summary id="summary-total">
          <span class="label">
            {{ 'Total' | translate }}
            <small>{{ 'Tax Inclusive' | translate }}</small>
          </span>
          <app-amount size="lg" [value]="cart.totals().total" />
          <ion-icon [icon]="icons.open" aria-hidden="true" />
        </summary>
        <app-summary-totals withoutTotal />
      </details>
      <div class="actions">
        @if (hasQuotations()) {
          <ion-button
            id="quote-cart"
            fill="outline"
            size="large"
            [class.off]="quoting.isRefused()"
            [disabled]="!pendingProducts.hasProducts() || pendingProducts.areAwaited()"
            (click)="quoting.quote($event)"
          >
            {{ 'Quote' | translate }}
          </ion-button>
        }
        <app-pay-button
          withCount
          [disabled]="pendingProducts.areAwaited()"
          (chosen)="proceedPayment.emit()"
        />
      </div>
    </footer>
  `,
  styleUrl: './invoice-summary-component.css',
  imports: [
    AmountComponent,
    IonButton,
    IonIcon,
    IonProgressBar,
    MissedProductsComponent,
    OnboardBannerComponent,
    PayButtonComponent,
    SteadyHeightComponent,
    SummaryLinesComponent,
    SummaryTotalsComponent,
    TranslatePipe,
  ],
})
export class InvoiceSummaryComponent {
  /**
   * Read here only for the total in the footer's summary row. That row stays visible when the
   * details are closed, which is why the totals component inside them is told to leave its own
   * total out.
   */
  protected readonly cart = inject(SaleCartService);
  /**
   * Its `areAwaited()` drives the progress bar and blocks both buttons. Quote also needs
   * `hasProducts()` here, while the pay button makes that check itself.
   */
  protected readonly pendingProducts = inject(PendingProducts);
  protected readonly scanner = inject(ProductScanner);
  /**
   * A refused quote only adds the `off` class. The button stays clickable, so `quote` is still
   * called and has to deal with the refusal.
   */
  protected readonly quoting = inject(QuoteCartService);
  private readonly posSettings = inject(Store).selectSignal(SharedState.getPosSettings);
  /**
   * Derived from a store signal, so the Quote button appears or disappears when the POS settings
   * change while the panel is open.
   */
  protected readonly hasQuotations = computed(() => isSettingOn(this.posSettings(), PosSettingKey.Quotation));
  protected readonly icons = { open: chevronDownOutline };

  /**
   * Re-emits the line that the list reports. The parent decides what opens for it.
   */
  readonly lineChosen = output<CartLine>();
  /**
   * Carries no value: the parent has to read the cart itself.
   */
  readonly proceedPayment = output();
}
