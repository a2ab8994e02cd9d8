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
 * is requested together with the products, so it is usually there by then.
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
   * Finds out from the prices themselves whether they include tax, because the setting is late. For this, compares them
   * with the prices on the device, which never include tax. If they fit neither with nor without tax, or if the device
   * doesn't have these products, returns the last known setting.
   */
  private async recognise(variants: readonly ProductVariant[]): Promise<PriceConfiguration> {
    const known = await this.settings.get('priceConfiguration', true);
    const stored = await this.storedVariants.findByVariantIds(variants.map(({ id }) => id));
    const fits = (status: TaxationType) =>
      variants.every(({ id, ProductVariantToStockLocations: [row] }) => {
        const own = stored.find((one) => one.id === id);
        const untaxed = row && own && findStockRow(row, own);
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
