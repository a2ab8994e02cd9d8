/*
 * Connects the cart totals and the state of the pending products to the controls at the bottom of
 * the page, and holds no state of its own. A choice in the list of missed products goes to the
 * scanner, and taps on the two buttons go to `SellScreen`, which waits for pending products before
 * it opens a page. `SellScreen` isn't provided in root, so an injector above this component has to
 * supply the page's own instance. With another instance, the buttons would follow the wrong
 * `isPageOpening`.
 */
import { Component, computed, inject } from '@angular/core';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonProgressBar } from '@ionic/angular/ion-progress-bar';
import { TranslatePipe } from '@ngx-translate/core';
import { SpokenAmountComponent } from '../components/numbers/spoken-amount-component';
import { SummaryPayFooterComponent } from '../components/products/summary-pay-footer-component';
import { MissedProductsComponent } from '../sale/cart/adding/missed-products-component';
import { PendingProducts } from '../sale/cart/adding/pending-products';
import { SaleCartService } from '../sale/cart/sale-cart-service';
import { ProductScanner } from './product-scanner';
import { SellScreen } from './sell-screen';

/**
 * The footer of the sell page, in both the list layout and the tile layout. It shows the total of the cart, and has
 * buttons for the summary and the payment.
 */
@Component({
  selector: 'app-sell-footer',
  template: `
    <ion-footer>
      @if (pendingProducts.areAwaited()) {
        <ion-progress-bar type="indeterminate" [attr.aria-label]="'Loading...' | translate" />
      }
      <app-spoken-amount [label]="'Total' | translate" [value]="cart.totals().total" />
      <app-missed-products (chosen)="scanner.sellMissed($event)" />
      <ng-content />
      <app-summary-pay-footer
        showSummaryButton
        showPayButton
        [total]="cart.totals().total"
        [productLength]="cart.totals().itemCount"
        [hasProducts]="pendingProducts.hasProducts()"
        [disableSummaryButton]="isWaiting()"
        [disablePayButton]="screen.hasRefusedLines() || isWaiting()"
        (proceedSummary)="screen.openSummary()"
        (proceedPayment)="screen.openPayment()"
      />
    </ion-footer>
  `,
  styles: `
    :host {
      display: contents;
    }

    /*
     * On a phone held sideways, put the paging buttons next to the "Pay" button. This leaves more height for the
     * products.
     */
    @media (max-height: 30rem) and (min-width: 30rem) {
      ion-footer {
        display: flex;
        flex-wrap: wrap;
      }

      app-missed-products {
        flex: 0 0 100%;
      }

      /* Without this minimum width, the element would shrink to a width of 0 instead of moving to the next line. */
      app-summary-pay-footer {
        flex: 1 0 15rem;
      }
    }

    ion-progress-bar {
      position: absolute;
    }
  `,
  imports: [
    IonFooter,
    IonProgressBar,
    MissedProductsComponent,
    SpokenAmountComponent,
    SummaryPayFooterComponent,
    TranslatePipe,
  ],
})
export class SellFooterComponent {
  protected readonly screen = inject(SellScreen);
  protected readonly scanner = inject(ProductScanner);
  protected readonly cart = inject(SaleCartService);
  protected readonly pendingProducts = inject(PendingProducts);
  /**
   * Disables both buttons from the first tap until the opened page is closed, and while products
   * are on their way to the cart. If two products are in the cart and a third is awaited, for
   * example, the total still lacks the third. Refused lines aren't part of this condition, because
   * they block only the payment.
   */
  protected readonly isWaiting = computed(
    () => this.screen.isPageOpening() || this.pendingProducts.areAwaited(),
  );
}
