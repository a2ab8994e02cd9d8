import { inject, Service } from '@angular/core';
import { defer, from, type Observable, of, switchMap } from 'rxjs';
import { answerOf } from '../../core/http/answer-of';
import type { PriceConfiguration } from '../../core/settings/tax-service';
import type { ProductVariant } from '../../products/variant-types';
import { ShopSettings } from '../../state/shop-settings';

/** Goods that have come wait no longer for it: they are taken as priced in the way that the till knows. */
const LATE_MS = 1_000;

/**
 * Goods of the back end don’t say whether their prices include tax, and the shop may have switched since the till last
 * asked. So the till asks for that together with the goods.
 */
@Service()
export class PricedGoods {
  private readonly settings = inject(ShopSettings);

  of<Answer>(
    goods: Observable<Answer>,
    variantsOf: (answer: Answer) => readonly ProductVariant[],
  ): Observable<Answer> {
    return defer(() => {
      const prices = this.settings.get('priceConfiguration');
      return goods.pipe(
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
    const pricedBy = await answerOf(prices, LATE_MS).catch(() =>
      this.settings.get('priceConfiguration', true),
    );
    for (const variant of variants) variant.pricedBy = pricedBy;
  }
}
