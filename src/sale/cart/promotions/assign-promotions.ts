import type { Cart } from '../../../calc/pos-core/cart/cart-types';
import {
  PromotionItemTypeConstant,
  PromotionTypeConstant,
} from '../../../calc/pos-core/enums/offline-pos-enums';
import { promotionService } from '../../../calc/pos-core/promotion/promotion-service';
import type {
  Promotion,
  PromotionDetails,
  PromotionGroup,
  PromotionLineItem,
} from '../../../calc/pos-core/promotion/promotion-types';
import { promotionsOfLines } from '../../../calc/pos-core/promotion/promotions-of-lines';
import { promotionEngineService } from '../../../calc/pos-promotions/promotion-engine-service';
import { SellType, TaxationType } from '../../../core/app-constants';
import { withoutTax } from '../../unit-price';
import type { CartLine } from '../cart-line';
import { getAllCategoryIdsOfVariant } from '../../../offline/catalogue/category-ids';
import { toLibraryCart } from '../totals/library-cart';
import { removePromotionFromCartItem, setPromotionsToCartItem } from './line-promotion';
import type { CartRules, SaleCart } from '../sale-cart';

interface GrantedPromotions {
  /** for each line its promotion and the units that get it */
  readonly ofLines: readonly (PromotionDetails | undefined)[];
  readonly promotionGroups: readonly PromotionGroup[];
  readonly libraryCart?: Cart;
}

interface PromotedLines extends Pick<SaleCart, 'lines' | 'promotionGroups'> {
  /** The calculation library’s cart of just these lines, when it had to be made for the promotions. */
  readonly libraryCart?: Cart;
}

/** The lines with the promotions that they get now, whatever they had. */
export function assignPromotions(
  lines: readonly CartLine[],
  priceMode: SellType,
  rules: CartRules,
): PromotedLines {
  if (priceMode !== SellType.Retail)
    return { lines: lines.map(removePromotionFromCartItem), promotionGroups: [] };

  const { ofLines, promotionGroups, libraryCart } = rules.isPosReborn
    ? grantLibraryPromotions(lines, rules)
    : grantSecondPromotions(lines, rules);
  return {
    lines: lines.map((line, position) => {
      const promotion = ofLines[position];
      return promotion ? setPromotionsToCartItem(line, promotion) : removePromotionFromCartItem(line);
    }),
    promotionGroups,
    // A promotion ends the line’s own discount, which that cart still has.
    libraryCart: lines.some(({ discount }, position) => discount > 0 && ofLines[position])
      ? undefined
      : libraryCart,
  };
}

/** The calculation library’s cart has an engine of its own, which gives other units for free. */
function grantLibraryPromotions(lines: readonly CartLine[], rules: CartRules): GrantedPromotions {
  const libraryCart = toLibraryCart({ lines, priceMode: SellType.Retail }, rules);
  const { lineItems, promotionGroups } = libraryCart;
  return {
    ofLines: lineItems.map(({ promotionDetails }) => promotionDetails[0]),
    promotionGroups,
    libraryCart,
  };
}

function grantSecondPromotions(lines: readonly CartLine[], rules: CartRules): GrantedPromotions {
  const items = lines.map((line, position) => mapProductToLineItem(line, position, rules));
  const granted = promotionEngineService.applyPromotionsToLineItems(
    promotionService.getUniqueLineItems(items, isOfferOnCategory),
  );
  const sold = lines.map(({ variant, quantity }) => ({ variantId: variant.id, quantity }));
  return { ofLines: promotionsOfLines(sold, granted), promotionGroups: granted.promotionGroups };
}

/** An offer on everything is granted for each variant by itself here, other than in the library’s cart. */
function isOfferOnCategory({ type, itemType }: Promotion): boolean {
  return type === PromotionTypeConstant.Conditional && itemType === PromotionItemTypeConstant.Category;
}

export function mapProductToLineItem(
  { variant, price, quantity, taxDetails }: Pick<CartLine, 'variant' | 'price' | 'quantity' | 'taxDetails'>,
  lineItemId: number,
  {
    priceConfiguration,
    taxConfiguration,
    categories,
  }: Pick<CartRules, 'priceConfiguration' | 'taxConfiguration' | 'categories'>,
): PromotionLineItem {
  const isInclusive = priceConfiguration.sellTaxStatus === TaxationType.INCLUSIVE;
  return {
    lineItemId,
    categoryIds: getAllCategoryIdsOfVariant(variant.Product?.categoryId, categories),
    price,
    priceExclusive: isInclusive ? withoutTax(price, taxDetails?.rate) : price,
    promotion: variant.promotion,
    quantity,
    taxType: taxConfiguration.sellTaxation,
    variantId: variant.id,
  };
}
