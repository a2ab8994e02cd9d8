import { inject, Injectable, signal } from '@angular/core';
import { map, type Observable, throwIfEmpty } from 'rxjs';
import { OnlineOfflineService } from '../../core/connection/online-offline-service';
import { LookUpService } from '../../offline/catalogue/look-up-service';
import { ProductVariantStoreService } from '../../offline/catalogue/variants/product-variant-store-service';
import { VariantCacheService } from '../../offline/catalogue/variants/variant-cache-service';
import { mapVariantsToProducts } from '../../products/variant-functions';
import type { CatalogProduct } from '../../products/variant-types';
import { RegisterService } from '../../registers/register-service';
import type { LayoutCategory, LayoutCategoryProducts } from '../../registers/register-types';
import { CartRulesService } from '../../sale/cart/checks/cart-rules-service';
import { PriceSettingMarker } from '../../sale/look-ups/price-setting-marker';
import { SellService } from '../../sale/sell-service';
import {
  type LoadedProducts,
  type ProductPage,
  isLoading,
  isOffered,
  noProducts,
  markOutdated,
  updateProducts,
  addFirstAnswer,
} from './loaded-products';

/**
 * Loads the products of each category for the sell page with tiles. If the cashier opens another category while a
 * request is running, the response is still stored for the category that was requested.
 */
@Injectable()
export class CategoryProducts {
  private readonly connection = inject(OnlineOfflineService);
  private readonly registers = inject(RegisterService);
  private readonly sell = inject(SellService);
  private readonly rules = inject(CartRulesService);
  private readonly variants = inject(ProductVariantStoreService);
  private readonly variantCache = inject(VariantCacheService);
  private readonly lookUp = inject(LookUpService);
  private readonly priceMarker = inject(PriceSettingMarker);

  private readonly known = signal<ReadonlyMap<number, LoadedProducts>>(new Map());
  /**
   * Increases when the sell page switches to another register. If the number has changed since a request was sent, the
   * response contains the products of the previous register and is ignored.
   */
  private generation = 0;

  of({ id }: LayoutCategory): LoadedProducts {
    return this.known().get(id) ?? noProducts;
  }

  /**
   * Loads the next products of a category, unless some products of this category are already being loaded. If the back
   * end is known to be slow, set `isLate`. The app then shows the products that are stored on the device, without
   * waiting for the back end.
   */
  async loadMore(category: LayoutCategory, count: number, isLate: boolean): Promise<void> {
    const loaded = this.of(category);
    if (isLoading(loaded) || loaded.status === 'complete') return;
    const start = loaded.nextPlace;
    const end = start + count;
    const { generation } = this;
    this.keep(category, { ...loaded, status: 'loading' });
    let isFirst = true;
    const take = (page: ProductPage) => {
      if (generation !== this.generation) return;
      this.keep(category, (isFirst ? addFirstAnswer : updateProducts)(this.of(category), page));
      isFirst = false;
    };
    try {
      await this.lookUp
        .ask(
          this.askBackEnd(category, start, end),
          () => this.askDevice(category, start, end),
          isLate ? 0 : undefined,
        )
        .pipe(throwIfEmpty())
        .forEach(take);
    } catch (error) {
      console.warn(`The products of the category "${category.name}" could not be loaded.`, error);
      if (generation === this.generation) this.keep(category, { ...this.of(category), status: 'failed' });
    }
  }

  /** Marks all products as outdated, so that they are loaded again. Their stock and prices may have changed. */
  lookUpAgain(): void {
    this.known.update((known) => new Map([...known].map(([id, loaded]) => [id, markOutdated(loaded)])));
  }

  clear(): void {
    this.generation++;
    this.known.set(new Map());
  }

  private askBackEnd({ id }: LayoutCategory, start: number, end: number): Observable<ProductPage> {
    const register = this.sell.sellingPoint;
    const answer = this.registers.getLayoutCategoryProducts(id, register.stockLocationId, start, end - start);
    const variantsOf = ({ rows }: LayoutCategoryProducts) =>
      rows.flatMap(({ LayoutProductVariants }) =>
        LayoutProductVariants.map(({ ProductVariant }) => ProductVariant),
      );
    return this.priceMarker.withPriceSetting(answer, variantsOf).pipe(
      map(({ rows }) => {
        const products = rows.map(({ Product, LayoutProductVariants }): CatalogProduct => ({
          ...Product,
          ProductVariants: LayoutProductVariants.map(({ ProductVariant }) => ProductVariant),
        }));
        return {
          products: products.filter((product) => isOffered(product, register)),
          start,
          end,
          isLast: rows.length < end - start,
        };
      }),
    );
  }

  private async askDevice(
    { LayoutProducts }: LayoutCategory,
    start: number,
    end: number,
  ): Promise<ProductPage | undefined> {
    const register = this.sell.sellingPoint;
    const ids = LayoutProducts.slice(start, end).map(({ productId }) => productId);
    const skus = (await this.variants.findByIds(ids)).map(({ sku }) => sku);
    // If the device is online but none of these products is stored on it yet, return `undefined`, so that the app keeps
    // waiting for the back end.
    if (skus.length === 0 && ids.length > 0 && this.connection.isOnline) return undefined;
    const { priceConfiguration, taxes } = this.rules.settings();
    const { stockLocationId } = register;
    const variants =
      skus.length > 0
        ? await this.variantCache.searchVariants(stockLocationId, '', skus, priceConfiguration, taxes)
        : [];
    if (!variants) return undefined;
    // If the shop shows prices with tax, `searchVariants` has already added the tax. Pass `false` and no taxes, so that
    // the tax isn't added twice.
    const products = mapVariantsToProducts(ids, variants, false, []);
    return {
      products: products.filter((product) => isOffered(product, register)),
      start,
      end,
      isLast: end >= LayoutProducts.length,
      isStored: true,
    };
  }

  private keep({ id }: LayoutCategory, loaded: LoadedProducts): void {
    this.known.update((known) => new Map(known).set(id, loaded));
  }
}
