/*
 * Fills the cart from typed SKUs and opens the cart's dialogs from plain buttons. Enter hands the
 * text of the input to `add`, which looks up the goods one by one and puts them into
 * `SaleCartService`. The list of lines and the footer read that same cart in the template, so they
 * follow without further calls. `showDetails` shares the lookup in `find`, but it adds nothing
 * itself and takes the whole text as a single SKU.
 */
import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { SummaryPayFooterComponent } from '../../components/goods/summary-pay-footer-component';
import { HeaderComponent } from '../../components/page/header-component';
import { isTablet } from '../../components/page/is-tablet';
import { TwoPanesComponent } from '../../components/page/two-panes-component';
import { Store } from '@ngxs/store';
import { answerOf } from '../../core/http/answer-of';
import { DashboardService } from '../../offline/catalogue/dashboard-service';
import { setAllStoreUsers } from '../../offline/catalogue/dashboard-state-actions';
import type { ProductVariant } from '../../offline/catalogue/variant-types';
import { SaleCartService } from '../../sale/cart/sale-cart-service';
import { serialsOf, withSerials } from '../../sale/cart/serial-numbers';
import { mapProductToCartItem } from '../../sale/cart/to-sell-item';
import { SaleDialogs } from '../../sale/sale-dialogs';
import { SellService } from '../../sale/sell-service';
import { InvoiceSummaryComponent } from '../../sale/summary/invoice-summary-component';

/** For developers: the cart’s dialogs around any goods, such as "1001 5001*3 4006", without a sell screen. */
@Component({
  selector: 'app-dev-sale',
  template: `
    <app-header title="Sale" buttonType="menu" />
    <app-two-panes [isTablet]="isTablet">
      <ion-content class="ion-padding">
        <input #skus id="skus" aria-label="SKUs" (keydown.enter)="add(skus.value)" />
        <ion-button id="details" (click)="showDetails(skus.value)">Details</ion-button>
        <ion-button id="options" (click)="dialogs.showOptions($event)">Options</ion-button>
        @for (line of cart.lines(); track line.cartToken) {
          <button type="button" class="text-link" (click)="dialogs.editLine(line)">{{ line.sku }}</button>
        }
      </ion-content>
      <ng-template>
        <app-invoice-summary (lineChosen)="dialogs.editLine($event)" (proceedPayment)="dialogs.pay()" />
      </ng-template>
    </app-two-panes>
    <app-summary-pay-footer
      showSummaryButton
      [productLength]="cart.totals().itemCount"
      [total]="cart.totals().total"
      (proceedSummary)="dialogs.showSummary()"
    />
  `,
  imports: [
    HeaderComponent,
    InvoiceSummaryComponent,
    IonButton,
    IonContent,
    SummaryPayFooterComponent,
    TwoPanesComponent,
  ],
})
export class DevSalePage {
  protected readonly cart = inject(SaleCartService);
  protected readonly dialogs = inject(SaleDialogs);
  private readonly sell = inject(SellService);
  private readonly products = inject(DashboardService);
  protected readonly isTablet = isTablet();

  /**
   * The four calls start once, when the page is created, and `add` awaits this one promise. So
   * `add` puts nothing into the cart until all four have succeeded, and if one fails, `add`
   * rejects each time.
   */
  private readonly settings = Promise.all([
    this.sell.setPosSettings(),
    this.sell.setTaxData(false),
    this.sell.setUserPriceConfig(false),
    this.sell.setTaxationData(false),
  ]);

  constructor() {
    inject(Store).dispatch(new setAllStoreUsers());
  }

  /** Serial numbers are taken as they come. */
  async add(goods: string): Promise<void> {
    await this.settings;
    // `1001 5001*3` becomes the pairs `['1001']` and `['5001', '3']`; the missing quantity of the
    // first falls back to `'1'`. The entries run strictly in turn, so they are added in the typed
    // order.
    for (const [sku = '', quantity = '1'] of goods.split(' ').map((text) => text.split('*'))) {
      const variant = await this.find(sku);
      const product = await answerOf(this.products.getProductById(variant.productId));
      const { register } = (await this.cart.snapshot()).rules;
      const serials = serialsOf(variant, register).filter((serial) => serial.quantity > 0);
      // Takes as many serials as the quantity asks for, from the start of the list: for `5001*3`
      // with five serials left after the filter, the first three.
      const sold = withSerials(variant, serials.slice(0, Number(quantity)), register);
      const chosen = { variant: sold, quantity: Number(quantity), extras: [] };
      // The variant with the picked serials travels inside `chosen`, next to the variant as it was
      // found.
      await this.cart.add(mapProductToCartItem(product, variant, register, chosen));
    }
  }

  async showDetails(sku: string): Promise<void> {
    await this.dialogs.showDetails(await this.find(sku));
  }

  private async find(sku: string): Promise<ProductVariant> {
    const variant = await answerOf(this.products.getVariantBySku(sku));
    // An unknown SKU ends `add` at that entry: goods before it are already in the cart, goods
    // after it aren't looked up.
    if (!variant) throw new Error(`Nothing is sold as ${sku}.`);
    return variant;
  }
}
