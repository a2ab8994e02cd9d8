import { inject, Service } from '@angular/core';
import { defer, from, type Observable, of, switchMap } from 'rxjs';
import { answerOf } from '../../core/http/answer-of';
import type { PriceConfiguration } from '../../core/settings/tax-service';
import type { ProductVariant } from '../../products/variant-types';
import { ShopSettings } from '../../state/shop-settings';

/**
 * How long to wait for the setting that says whether prices include tax. After this time, the copy of the setting on
 * the device is used.
 */
const SETTING_LIMIT_MS = 1_000;

/**
 * Stores with each variant, in the field `pricedBy`, whether its price included tax when the price was loaded. The
 * price is then still calculated correctly if the merchant changes the tax setting later.
 */
@Service()
export class PriceSettingMarker {
  private readonly settings = inject(ShopSettings);

  withPriceSetting<Answer>(
    products: Observable<Answer>,
    variantsOf: (answer: Answer) => readonly ProductVariant[],
  ): Observable<Answer> {
    return defer(() => {
      const prices = this.settings.get('priceConfiguration');
      return products.pipe(
        switchMap((answer) => {
          const variants = variantsOf(answer);
          return variants.length > 0 ? from(this.mark(variants, prices).then(() => answer)) : of(answer);
        }),
      );
    });
  }

  private async mark(
    variants: readonly ProductVariant[],
    prices: Promise<PriceConfiguration>,
  ): Promise<void> {
    const pricedBy = await answerOf(prices, SETTING_LIMIT_MS).catch(() =>
      this.settings.get('priceConfiguration', true),
    );
    for (const variant of variants) variant.pricedBy = pricedBy;
  }
}
