import { PromotionItemTypeConstant, PromotionTypeConstant } from '../enums/offline-pos-enums';
import type {
  ActivePromotions,
  ActiveSimplePromotions,
  LineItemQuantity,
  Promotion,
  PromotionLineItem,
} from './promotion-types';

export interface VariantWithPromotion {
  readonly id: number;
  promotion?: Promotion | null;
}

/** Finds the promotion of each variant, and groups the cart lines that count together towards one promotion. */
export class PromotionService {
  /**
   * Combines the cart lines whose units count together for a promotion. With "buy 2 drinks, get 1 free", for example, a
   * cola and a juice count together.
   *
   * Lines with the same variant are always combined. Lines with the same promotion are combined if `isShared` returns
   * `true` for this promotion. The default is `true` for "buy X, get Y" promotions on categories or on all products.
   *
   * A combined line has the total quantity of its cart lines. Its `xLineItemQuantities` lists the units of each cart
   * line.
   */
  getUniqueLineItems(
    lines: readonly PromotionLineItem[],
    isShared: (promotion: Promotion) => boolean = isSharedByVariants,
  ): PromotionLineItem[] {
    const groups: PromotionLineItem[] = [];
    const groupOfVariant = new Map<number, number>();
    const groupOfPromotion = new Map<number, number>();

    for (const line of lines) {
      const { lineItemId, variantId, quantity, price, promotion } = line;
      const share: LineItemQuantity = { lineItemId, variantId, quantity, price };

      const none = groups.length;
      const byVariant = groupOfVariant.get(variantId) ?? none;
      const byPromotion =
        promotion && isShared(promotion) ? (groupOfPromotion.get(promotion.id) ?? none) : none;
      const group = groups[Math.min(byVariant, byPromotion)];

      if (group) {
        group.quantity += quantity;
        group.xLineItemQuantities?.push(share);
      } else {
        line.xLineItemQuantities = [share];
        groups.push(line);
        groupOfVariant.set(variantId, none);
        if (promotion?.id && !groupOfPromotion.has(promotion.id)) groupOfPromotion.set(promotion.id, none);
      }
    }
    return groups;
  }

  /**
   * Adds the matching simple promotion, if there is one, to the variant. A simple promotion takes the same discount off
   * every unit. If other kinds of promotion, such as "buy 2, get 1 free", are switched on for the user, the app calls
   * `mapPromotionToVariant` instead.
   */
  mapSimplePromotionToVariant<V extends VariantWithPromotion>(variant: V, active: ActiveSimplePromotions): V {
    const row =
      active.variantSpecific.find((specific) => specific.promotionVariants?.includes(variant.id)) ??
      active.forAllProducts;
    if (!row) return variant;

    variant.promotion = {
      id: row.id,
      name: row.name,
      startDate: row.startDate,
      endDate: row.endDate,
      type: row.type,
      discountType: row.discountType,
      amount: row.amount,
      isAll: row.isAllProducts ?? 0,
      itemIds: row.promotionVariants ?? [],
      itemType: PromotionItemTypeConstant.Variant,
      quantity: 0,
    };
    return variant;
  }

  /**
   * Sets the variant's promotion. A promotion for the variant itself has priority, followed by a promotion for its
   * categories, and then by a promotion for all products.
   */
  mapPromotionToVariant<V extends VariantWithPromotion>(
    categoryIds: readonly number[],
    variant: V,
    active: ActivePromotions,
  ): V {
    variant.promotion =
      active.productSpecific.find(({ itemIds }) => itemIds.includes(variant.id)) ??
      active.categorySpecific.find(({ itemIds }) => itemIds.some((id) => categoryIds.includes(id))) ??
      active.forAllProducts[0];
    return variant;
  }
}

export const promotionService = new PromotionService();

function isSharedByVariants({ type, itemType, isAll }: Promotion): boolean {
  return (
    type === PromotionTypeConstant.Conditional &&
    (itemType === PromotionItemTypeConstant.Category || Boolean(isAll))
  );
}
