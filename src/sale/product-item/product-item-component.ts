import { booleanAttribute, Component, computed, inject, input, output } from '@angular/core';
import { ProductRowComponent } from '../../components/products/product-row-component';
import { ProductTileComponent, type TileCounter } from '../../components/products/product-tile-component';
import { ProductType } from '../../core/app-enums';
import { getPriceBySellType } from '../../products/unit-price';
import type { CatalogProduct, ProductVariant } from '../../products/variant-types';
import { PendingProducts } from '../cart/adding/pending-products';
import { SaleCartService } from '../cart/sale-cart-service';
import { SellService } from '../sell-service';
import { ProductOffers } from './product-offers';

/**
 * Shows a product or variant on the sell pages, with its retail or wholesale price, depending on the price mode of the
 * cart. The price after a promotion is only shown on pages that provide `ProductOffers`.
 */
@Component({
  selector: 'app-product-item',
  template: `
    @if (isClassic()) {
      <app-product-row
        [name]="data().name"
        [picture]="picture()"
        [price]="price()"
        [promotionValue]="promotionValue()"
        [isBusy]="isBusy()"
        (addToCart)="addToCart.emit()"
      />
    } @else {
      <app-product-tile
        [name]="data().name"
        [picture]="picture()"
        [price]="price()"
        [promotionValue]="promotionValue()"
        [counters]="counters()"
        [variantCount]="variantCount()"
        [isWeightedScale]="isWeightedScale()"
        [isTablet]="isTablet()"
        [isBusy]="isBusy()"
        (chosen)="addToCart.emit()"
      >
        <ng-content />
        <ng-content select="button" ngProjectAs="button" />
      </app-product-tile>
    }
  `,
  styles: `
    :host {
      display: grid;
      min-inline-size: 0;
    }
  `,
  imports: [ProductRowComponent, ProductTileComponent],
})
export class ProductItemComponent {
  private readonly cart = inject(SaleCartService);
  private readonly pendingProducts = inject(PendingProducts);
  private readonly sell = inject(SellService);
  private readonly offers = inject(ProductOffers, { optional: true });

  readonly data = input.required<CatalogProduct | ProductVariant>();
  /** Whether to show the product as a row in a list. Otherwise, it is shown as a tile. */
  readonly isClassic = input(false, { transform: booleanAttribute });
  readonly isTablet = input(false, { transform: booleanAttribute });
  /** How many single units and how many packs of the product are in the cart. */
  readonly counters = input<readonly TileCounter[]>([]);

  readonly addToCart = output();
  protected readonly isBusy = computed(() => this.pendingProducts.isUnderWay(this.data()));

  /** The variant whose price is shown for the product. */
  private readonly variant = computed(() => {
    const data = this.data();
    if (!isProduct(data)) return data;
    const [first] = data.ProductVariants;
    return first && { ...first, Product: data };
  });
  private readonly hasVariants = computed(() => {
    const data = this.data();
    return isProduct(data) && data.type === ProductType.VARIANT;
  });

  protected readonly price = computed(() => {
    const variant = this.variant();
    if (!variant || this.hasVariants()) return null;
    return getPriceBySellType({ variant }, this.sell.sellingPoint, this.cart.priceMode()) ?? 0;
  });
  protected readonly promotionValue = computed(() => {
    const [variant, price] = [this.variant(), this.price()];
    return variant && price ? this.offers?.priceAfterOffer(variant, price) : undefined;
  });
  protected readonly picture = computed(() => {
    const data = this.data();
    const product = isProduct(data) ? undefined : data.Product;
    return (data.Files?.[0] ?? product?.Files?.[0])?.link;
  });
  protected readonly isWeightedScale = computed(() => this.variant()?.isWeightedScale ?? false);
  protected readonly variantCount = computed(() => {
    const data = this.data();
    return isProduct(data) && this.hasVariants() ? data.ProductVariants.length : 0;
  });
}

function isProduct(data: CatalogProduct | ProductVariant): data is CatalogProduct {
  return 'ProductVariants' in data;
}
