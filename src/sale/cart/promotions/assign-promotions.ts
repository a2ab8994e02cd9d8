import type { Cart } from '../../../calc/pos-core/cart/cart-types';
import {
  PromotionItemTypeConstant,
  PromotionTypeConstant,
} from '../../../calc/pos-core/enums/offline-pos-enums';
import type {
  PromotionDetails,
  PromotionGroup,
  PromotionLineItem,
} from '../../../calc/pos-core/promotion/promotion-types';
import { promotionEngineService } from '../../../calc/pos-promotions/promotion-engine-service';
import { SellType, TaxationType } from '../../../core/app-constants';
import { withoutTax } from '../../unit-price';
import type { CartLine } from '../cart-line';
import { getAllCategoryIdsOfVariant } from './category-ids';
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
  const { lineItemPromotions, promotionGroups } = promotionEngineService.applyPromotionsToLineItems(
    groupLineItems(items),
  );
  const byPromotion = new Map<number, PromotionDetails>();
  const byVariant = new Map<number, PromotionDetails>();
  for (const { lineItem, promotionDetails } of lineItemPromotions) {
    if (!byPromotion.has(promotionDetails.id)) byPromotion.set(promotionDetails.id, promotionDetails);
    if (!byVariant.has(lineItem.variantId)) byVariant.set(lineItem.variantId, promotionDetails);
  }
  const cheaperUnits = new Map<number, { promotionId: number; units: number }>();
  for (const { promotionId, yLineItemQuantities } of promotionGroups) {
    for (const { lineItemId, quantity } of yLineItemQuantities) {
      const granted = cheaperUnits.get(lineItemId);
      if (granted) granted.units += quantity;
      else cheaperUnits.set(lineItemId, { promotionId, units: quantity });
    }
  }

  const ofLines = lines.map(({ variant, quantity }, position) => {
    const granted = cheaperUnits.get(position);
    const details = (granted && byPromotion.get(granted.promotionId)) ?? byVariant.get(variant.id);
    // What was only bought towards an offer stays at its price; a simple promotion covers the whole line.
    if (!details || (!granted && details.type !== PromotionTypeConstant.Simple)) return undefined;
    return { ...details, applicableQuantity: Math.min(granted?.units ?? quantity, quantity) };
  });
  return { ofLines, promotionGroups };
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

/** Lines of one variant count together, and so do lines that share an offer on a category. */
function groupLineItems(items: readonly PromotionLineItem[]): PromotionLineItem[] {
  const groups: PromotionLineItem[] = [];
  const positionOfVariant = new Map<number, number>();
  const positionOfPromotion = new Map<number, number>();
  for (const item of items) {
    const { lineItemId, variantId, quantity, promotion } = item;
    const share = { lineItemId, variantId, quantity };
    const isShared =
      promotion?.type === PromotionTypeConstant.Conditional &&
      promotion.itemType === PromotionItemTypeConstant.Category;
    const position = Math.min(
      positionOfVariant.get(variantId) ?? Infinity,
      (isShared ? positionOfPromotion.get(promotion.id) : undefined) ?? Infinity,
    );
    const group = groups[position];
    if (group) {
      group.quantity += quantity;
      group.xLineItemQuantities?.push(share);
      continue;
    }
    positionOfVariant.set(variantId, groups.length);
    if (promotion && !positionOfPromotion.has(promotion.id)) {
      positionOfPromotion.set(promotion.id, groups.length);
    }
    groups.push({ ...item, xLineItemQuantities: [share] });
  }
  return groups;
}
