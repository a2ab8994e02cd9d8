import type { Promotion } from '../../calc/pos-core/promotion/promotion-types';
import { promotionService } from '../../calc/pos-promotions/promotion-service';
import { groupActive } from '../../offline/promotions/promotion-store-v2-service';
import { getAllCategoryIdsOfVariant } from '../../offline/catalogue/category-ids';
import type { CartRules } from '../../sale/cart/sale-cart';
import type { SellItem } from '../../sale/cart/adding/sell-item';
import type { QuotationLineInfo } from './map-quotation-lines';

export function promotionIdsOf(lines: readonly QuotationLineInfo[]): readonly number[] {
  return [...new Set(lines.flatMap(({ promotion }) => promotion?.promotionId ?? []))];
}

/**
 * The items with the promotions that they were quoted with, as far as these still run. `current` are
 * those promotions as the back end has them now: a quotation doesn’t say what has to be bought.
 */
export function dropExpiredPromotions(
  lines: readonly QuotationLineInfo[],
  current: readonly Promotion[],
  { categories }: Pick<CartRules, 'categories'>,
): readonly SellItem[] {
  return lines.map(({ item, promotion: quoted }) => {
    const promotion = current.find(({ id }) => id === quoted?.promotionId);
    const { variant } = item;
    const categoryIds = getAllCategoryIdsOfVariant(variant.Product?.categoryId, categories);
    // What only became cheaper because of other goods doesn’t bring the offer itself.
    const promoted = promotionService.mapPromotionToVariant(
      categoryIds,
      { ...variant },
      groupActive(promotion ? [withQuotedAmount(promotion, quoted)] : []),
    );
    return { ...item, variant: promoted };
  });
}

function withQuotedAmount(promotion: Promotion, quoted: QuotationLineInfo['promotion']): Promotion {
  return { ...promotion, amount: quoted?.amount ?? promotion.amount };
}
