import { inject, Injectable, signal } from '@angular/core';
import { answerOf } from '../../core/http/answer-of';
import { ProductVariantStoreService } from '../../offline/catalogue/variants/product-variant-store-service';
import { VariantCacheService } from '../../offline/catalogue/variants/variant-cache-service';
import { mapVariantsToProducts } from '../../offline/catalogue/variants/variant-functions';
import type { CatalogProduct } from '../../offline/catalogue/variants/variant-types';
import { OnlineOfflineService } from '../../offline/online-offline-service';
import { RegisterService } from '../../registers/register-service';
import type { LayoutCategory } from '../../registers/register-types';
import { CartRulesService } from '../../sale/cart/checks/cart-rules-service';
import { SellService } from '../../sale/sell-service';
import {
  type CategoryGoods,
  type GoodsPage,
  isOffered,
  nothingYet,
  outdated,
  takeOver,
} from './category-goods';

/** The products of each category of a grid screen, which provides it. An answer fills its own category. */
@Injectable()
export class CategoryProducts {
  private readonly connection = inject(OnlineOfflineService);
  private readonly registers = inject(RegisterService);
  private readonly sell = inject(SellService);
  private readonly rules = inject(CartRulesService);
  private readonly variants = inject(ProductVariantStoreService);
  private readonly variantCache = inject(VariantCacheService);

  private readonly known = signal<ReadonlyMap<number, CategoryGoods>>(new Map());
  /** Counts the registers: an answer for an earlier one is dropped. */
  private generation = 0;

  of({ id }: LayoutCategory): CategoryGoods {
    return this.known().get(id) ?? nothingYet;
  }

  /** One request at a time for each category. */
  async loadMore(category: LayoutCategory, count: number): Promise<void> {
    const { status, nextPlace: start } = this.of(category);
    if (status === 'loading' || status === 'complete') return;
    const { generation } = this;
    this.keep(category, { ...this.of(category), status: 'loading' });
    try {
      const page = await (this.connection.isOnline
        ? this.askBackEnd(category, start, start + count)
        : this.askDevice(category, start, start + count));
      if (generation === this.generation) this.keep(category, takeOver(this.of(category), page));
    } catch (error) {
      console.warn(`The products of ${category.name} can’t be loaded.`, error);
      if (generation === this.generation) this.keep(category, { ...this.of(category), status: 'failed' });
    }
  }

  /** Stock and prices may have changed. */
  lookUpAgain(): void {
    this.known.update((known) => new Map([...known].map(([id, goods]) => [id, outdated(goods)])));
  }

  clear(): void {
    this.generation++;
    this.known.set(new Map());
  }

  private async askBackEnd({ id }: LayoutCategory, start: number, end: number): Promise<GoodsPage> {
    const register = this.sell.sellingPoint;
    const { rows } = await answerOf(
      this.registers.getLayoutCategoryProducts(id, register.stockLocationId, start, end - start),
    );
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
  }

  private async askDevice(
    { LayoutProducts }: LayoutCategory,
    start: number,
    end: number,
  ): Promise<GoodsPage> {
    const register = this.sell.sellingPoint;
    const ids = LayoutProducts.slice(start, end).map(({ productId }) => productId);
    const skus = (await this.variants.findByIds(ids)).map(({ sku }) => sku);
    const { priceConfiguration, taxes } = this.rules.settings();
    const variants =
      skus.length > 0
        ? await this.variantCache.searchVariants(
            register.stockLocationId,
            '',
            skus,
            priceConfiguration,
            taxes,
          )
        : [];
    if (!variants) throw new Error('The products on this device can’t be read.');
    // Their prices have their taxes by now.
    const products = mapVariantsToProducts(ids, variants, false, []);
    return {
      products: products.filter((product) => isOffered(product, register)),
      start,
      end,
      isLast: end >= LayoutProducts.length,
    };
  }

  private keep({ id }: LayoutCategory, goods: CategoryGoods): void {
    this.known.update((known) => new Map(known).set(id, goods));
  }
}
