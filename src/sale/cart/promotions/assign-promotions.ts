import { kindOfPromotion } from '../../../calc/pos-core/promotion/promotion-kinds';
import { toPromotionDetails } from '../../../calc/pos-core/promotion/to-promotion-details';
import { SellType, TaxationType } from '../../../core/app-constants';
import { PrecisionMath } from '../../../core/money/precision-math';
import { getAllCategoryIdsOfVariant } from '../../../products/category-ids';
import { getPromotionAmount } from '../../../products/unit-price';
import type { CartLine } from '../cart-line';
import type { CartRules, SaleCart } from '../sale-cart';
import { findTax, getLineDiscount, getLinePromotionDiscount } from '../totals/line-totals';
import { grantOffers, type OfferedLine } from './grant-offers';
import { removePromotionFromCartItem, setPromotionsToCartItem } from './line-promotion';

const { add, divide, multiply } = PrecisionMath;

/**
 * Replaces the promotions on the cart lines with the promotions that apply now. If the cashier gave a discount on a
 * line, the line gets either the discount or the promotion, whichever takes more off.
 */
export function assignPromotions(
  lines: readonly CartLine[],
  priceMode: SellType,
  rules: CartRules,
): Pick<SaleCart, 'lines' | 'promotionGroups'> {
  const plain = lines.map(removePromotionFromCartItem);
  if (priceMode !== SellType.Retail) return { lines: plain, promotionGroups: [] };

  const candidates = plain.map((line, position) => {
    const reduced = withOwnPromotion(line);
    return { line: reduced, offered: toOfferedLine(reduced, position, rules) };
  });
  const { gifts, groups } = grantOffers(candidates.map(({ offered }) => offered));
  return {
    lines: candidates.map(({ line, offered }) => {
      const gift = gifts.get(offered);
      return gift ? setPromotionsToCartItem(line, toPromotionDetails(gift.offer, gift.units)) : line;
    }),
    promotionGroups: groups,
  };
}

/**
 * Applies the variant's promotion to all units of the line if the promotion doesn't depend on other products in the
 * cart. If the cashier has already given the line a larger discount, the line keeps this discount instead of the
 * promotion.
 */
function withOwnPromotion(line: CartLine): CartLine {
  const { promotion } = line.variant;
  if (!promotion || !kindOfPromotion(promotion)?.isUnconditional) return line;
  const promoted = setPromotionsToCartItem(line, toPromotionDetails(promotion, line.quantity));
  return getLineDiscount(line) > getLinePromotionDiscount(promoted) ? line : promoted;
}

function toOfferedLine(line: CartLine, position: number, rules: CartRules): OfferedLine {
  const { variant, price, quantity } = line;
  const { taxes, register, priceConfiguration, categories } = rules;
  const isInclusive = priceConfiguration.sellTaxStatus === TaxationType.INCLUSIVE;
  const rate = isInclusive ? 0 : findTax(variant, taxes, register)?.rate;
  const withTax = (amount: number) => multiply(amount, add(1, divide(rate, 100)));
  return {
    position,
    variantId: variant.id,
    categoryIds: getAllCategoryIdsOfVariant(variant.Product?.categoryId, categories),
    promotion: variant.promotion,
    units: quantity,
    isCounted: !variant.isWeightedScale && Number.isInteger(quantity),
    price: withTax(price),
    reductionFor: (promotion) => withTax(getPromotionAmount(promotion, price)),
    reductionWithoutOffers: withTax(add(getLineDiscount(line), getLinePromotionDiscount(line))),
  };
}
