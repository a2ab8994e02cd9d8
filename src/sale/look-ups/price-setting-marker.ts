import { inject, Service } from '@angular/core';
import { defer, from, type Observable, of, switchMap } from 'rxjs';
import { TaxationType } from '../../core/app-constants';
import { answerOf } from '../../core/http/answer-of';
import { roundAmount } from '../../core/money/money-helpers';
import type { PriceConfiguration } from '../../core/settings/tax-service';
import { ProductVariantStoreService } from '../../offline/catalogue/variants/product-variant-store-service';
import { findStockRow } from '../../products/stock/stock-availability';
import { withTax } from '../../products/variant-functions';
import type { ProductVariant } from '../../products/variant-types';
import { ShopSettings } from '../../state/shop-settings';

/**
 * How long to wait for the setting that says whether prices include tax, after the products have arrived. The setting
 * is requested together with the products, so it has usually arrived by then.
 */
const PATIENCE_MS = 50;

/**
 * Stores with each variant, in the field `pricedBy`, whether its price included tax when the price was loaded. The
 * price is then still calculated correctly if the merchant changes the tax setting later.
 */
@Service()
export class PriceSettingMarker {
  private readonly settings = inject(ShopSettings);
  private readonly storedVariants = inject(ProductVariantStoreService);

  withPriceSetting<Answer>(
    products: Observable<Answer>,
    variantsOf: (answer: Answer) => readonly ProductVariant[],
  ): Observable<Answer> {
    return defer(() => {
      const latest = this.settings.get('priceConfiguration');
      return products.pipe(
        switchMap((answer) => {
          const variants = variantsOf(answer);
          return variants.length > 0 ? from(this.mark(variants, latest).then(() => answer)) : of(answer);
        }),
      );
    });
  }

  private async mark(
    variants: readonly ProductVariant[],
    latest: Promise<PriceConfiguration>,
  ): Promise<void> {
    const pricedBy = await answerOf(latest, PATIENCE_MS).catch(() => this.recognise(variants));
    for (const variant of variants) variant.pricedBy = pricedBy;
  }

  /**
   * Finds out whether the prices include tax if the setting hasn't arrived in time. For this, compares the prices with
   * those on the device, which never include tax. Returns the last known setting if the comparison gives no clear
   * answer, for example because the device doesn't have these products.
   */
  private async recognise(variants: readonly ProductVariant[]): Promise<PriceConfiguration> {
    const known = await this.settings.get('priceConfiguration', true);
    const stored = await this.storedVariants.findByVariantIds(variants.map(({ id }) => id));
    const fits = (status: TaxationType) =>
      variants.every(({ id, ProductVariantToStockLocations: [row] }) => {
        const copy = stored.find((one) => one.id === id);
        const untaxed = row && copy && findStockRow(row, copy);
        if (!untaxed) return !row;
        const price = withTax(untaxed.retailPrice, row.Tax?.rate ?? 0, status);
        return roundAmount(price) === roundAmount(row.retailPrice);
      });
    const other =
      known.sellTaxStatus === TaxationType.INCLUSIVE ? TaxationType.EXCLUSIVE : TaxationType.INCLUSIVE;
    const isSwitched = known.sellTaxStatus && !fits(known.sellTaxStatus) && fits(other);
    return isSwitched ? { ...known, sellTaxStatus: other, costTaxStatus: other } : known;
  }
}
