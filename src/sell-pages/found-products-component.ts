/*
 * Turns the results of the shared `ProductSearch` into rows with a picture and a price, and passes
 * the cashier's choice on to the cart services. The search text, the results and the paging all
 * live in `ProductSearch`; this component keeps no copy of them. Clearing the text or loading more
 * therefore goes through that service, and the rows follow from its results.
 */
import { Component, computed, inject } from '@angular/core';
import { IonInfiniteScroll } from '@ionic/angular/ion-infinite-scroll';
import { IonInfiniteScrollContent } from '@ionic/angular/ion-infinite-scroll-content';
import { TranslatePipe } from '@ngx-translate/core';
import { cloudOfflineOutline } from 'ionicons/icons';
import { ProductRowComponent } from '../components/goods/product-row-component';
import { SkeletonComponent } from '../components/skeleton-component';
import { StateComponent } from '../components/state-component';
import { CommonService } from '../core/common-service';
import type { ProductVariant } from '../offline/catalogue/variant-types';
import { SaleCartService } from '../sale/cart/sale-cart-service';
import { NoResultComponent } from '../sale/choosers/no-result-component';
import { SaleDialogs } from '../sale/sale-dialogs';
import { SellService } from '../sale/sell-service';
import { getPriceBySellType } from '../sale/unit-price';
import { AddProductService } from './add-product-service';
import { ProductSearch } from './product-search';

/** What the screen's search has found, as a list. */
@Component({
  selector: 'app-found-products',
  templateUrl: './found-products-component.html',
  styles: `
    :host {
      display: block;
    }
    app-skeleton {
      padding-inline: var(--till-space-4);
    }
  `,
  imports: [
    IonInfiniteScroll,
    IonInfiniteScrollContent,
    NoResultComponent,
    ProductRowComponent,
    SkeletonComponent,
    StateComponent,
    TranslatePipe,
  ],
})
export class FoundProductsComponent {
  protected readonly search = inject(ProductSearch);
  private readonly adding = inject(AddProductService);
  private readonly dialogs = inject(SaleDialogs);
  private readonly cart = inject(SaleCartService);
  private readonly sell = inject(SellService);
  private readonly common = inject(CommonService);

  protected readonly icons = { failed: cloudOfflineOutline };

  /**
   * Computed again when the results or the price mode change, so that the prices shown match the
   * cart's mode.
   */
  protected readonly rows = computed(() => {
    const [priceMode, register] = [this.cart.priceMode(), this.sell.sellingPoint];
    return this.search.results().map((variant) => ({
      variant,
      picture: (variant.Files?.[0] ?? variant.Product?.Files?.[0])?.link,
      price: getPriceBySellType({ variant }, register, priceMode),
    }));
  });

  add(variant: ProductVariant): void {
    this.common.sendAddEventBySearchOrScan(variant, 'add_by_search');
    void this.adding.add(variant);
  }

  /** Once it is made, it is in the cart. */
  async create(): Promise<void> {
    // The typed text becomes the suggestion for the new product, so " tea " is passed as "tea".
    // The search is emptied only if the dialog returns a truthy result; after a cancelled dialog
    // the text stays.
    if (await this.dialogs.createProduct(this.search.text().trim())) this.search.type('');
  }

  async loadMore(scroller: IonInfiniteScroll): Promise<void> {
    await this.search.loadMore();
    // Ionic keeps the scroller in its loading state until `complete()` is called, so this has to
    // follow the load. Otherwise it could ask for the next results too early.
    await scroller.complete();
  }
}
