import { inject, Service } from '@angular/core';
import { defer, from, type Observable, of, switchMap } from 'rxjs';
import { answerOf } from '../../core/http/answer-of';
import type { PriceConfiguration } from '../../core/settings/tax-service';
import type { ProductVariant } from '../../products/variant-types';
import { ShopSettings } from '../../state/shop-settings';

/**
 * How long products from the back end wait for the current price setting. After this time, the setting stored on the
 * device is used.
 */
const SETTING_LIMIT_MS = 1_000;

/**
 * Marks products from the back end with the setting that says whether prices include tax. The products don't contain
 * this information, and the merchant may have switched the setting since the app last asked. The app therefore requests
 * the setting together with the products.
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
