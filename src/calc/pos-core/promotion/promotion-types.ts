import type {
  PromotionDiscountTypeConstant,
  PromotionItemTypeConstant,
  PromotionTypeConstant,
} from '../enums/offline-pos-enums';

/**
 * A promotion, such as "buy 2 shirts, get 1 cap free". In this example, `quantity` and `itemIds` describe the shirts,
 * and `y` describes the cap.
 */
export interface Promotion {
  readonly id: number;
  readonly name: string;
  /** A promotion without a type gives no discount. */
  readonly type?: PromotionTypeConstant;
  readonly discountType: PromotionDiscountTypeConstant;
  /**
   * The discount on each unit: a percentage from 0 to 100, or an amount of money, as `discountType` says. If the shop
   * shows prices with tax, the amount of money also includes tax.
   */
  readonly amount: number;
  /** How many units the customer has to buy to get the discount once. Only conditional promotions use this number. */
  readonly quantity: number;
  readonly startDate: string;
  readonly endDate: string;
  /** 1 if the promotion applies to all products, otherwise 0. */
  readonly isAll: number;
  /** The kind of IDs in `itemIds`: variant IDs or category IDs. */
  readonly itemType: PromotionItemTypeConstant;
  readonly itemIds: readonly number[];
  /** The products that get the discount in a "buy X, get Y" promotion. Other promotions don't have this field. */
  readonly y?: PromotionYSide;
}

export interface PromotionYSide {
  /** How many units get the discount each time the promotion is applied. */
  readonly quantity: number;
  readonly isAll: number | boolean;
  readonly itemType: PromotionItemTypeConstant;
  readonly itemIds: readonly number[];
}

export interface LineItemQuantity {
  readonly lineItemId: number;
  readonly variantId: number;
  /**
   * In a `PromotionLineItem`, the number of units that aren't part of a promotion yet. In a `PromotionGroup`, the
   * number of units that are part of this promotion.
   */
  quantity: number;
  /**
   * The unit price. The promotion engine in this folder gives the discount to the cheapest units first. The engine in
   * `pos-promotions` ignores this price.
   */
  readonly price?: number;
}

/**
 * A cart line in the form that the promotion engine needs. The engine lowers `quantity` by the units that it uses for a
 * promotion.
 */
export interface PromotionLineItem {
  /**
   * Identifies the line, so that the results of the promotion engine can be matched to it. If the lines come from a
   * cart, this is the line's position in the cart.
   */
  readonly lineItemId: number;
  readonly variantId: number;
  /** The IDs of the variant's category and of all categories above it. */
  readonly categoryIds: readonly number[];
  /**
   * The unit price. The promotion engine sorts the lines by this price, because the cheapest units get a discount
   * first. If a line could get either of two promotions, the engine uses this price to find out which promotion saves
   * the customer more money.
   */
  readonly price: number;
  readonly priceExclusive?: number;
  readonly promotion?: Promotion | null;
  quantity: number;
  readonly taxType?: string;
  /**
   * If this object combines several cart lines, such as two lines with the same promotion, this list contains the
   * number of units from each line. `getUniqueLineItems` sets the list.
   */
  xLineItemQuantities?: LineItemQuantity[];
}

/**
 * The units that are used when a conditional promotion is applied once: the bought units and the discounted ones. For
 * example, with "buy 2, get 1 free", 6 units form two groups.
 */
export interface PromotionGroup {
  readonly id: number;
  readonly promotionId: number;
  readonly xLineItemQuantities: readonly LineItemQuantity[];
  /** The discounted units, with at most one entry for each line. */
  yLineItemQuantities: readonly LineItemQuantity[];
}

/** A promotion as it was applied to one line. */
export interface PromotionDetails {
  readonly id: number;
  readonly name: string;
  readonly type: PromotionTypeConstant;
  readonly discountType: PromotionDiscountTypeConstant;
  readonly amount: number;
  readonly quantity: number;
  readonly startDate: string;
  readonly endDate: string;
  readonly y?: { readonly quantity: number };
  /** How many units of the line get the discount. */
  applicableQuantity: number;
}

export interface LineItemPromotion {
  readonly lineItem: PromotionLineItem;
  readonly promotionDetails: PromotionDetails;
}

export interface PromotionEngineResult {
  readonly lineItemPromotions: LineItemPromotion[];
  readonly promotionGroups: PromotionGroup[];
  /**
   * The promotions that the promotion engine has tried to apply, including those for which the customer buys too few
   * units. If several lines have the same promotion, the list can contain this promotion several times.
   */
  readonly promotions: Promotion[];
}

/**
 * The promotions that are valid now, including those that depend on other products in the cart, such as "buy 2 shirts,
 * get 1 cap free".
 */
export interface ActivePromotions {
  readonly productSpecific: readonly Promotion[];
  readonly categorySpecific: readonly Promotion[];
  readonly forAllProducts: readonly Promotion[];
}

/**
 * The simple promotions that are valid now: every unit of a promoted product gets the discount. Used only if the
 * signed-in user doesn't have the newer kinds of promotion yet, such as "buy 2, get 1 free".
 */
export interface ActiveSimplePromotions {
  readonly variantSpecific: readonly SimplePromotionRow[];
  readonly forAllProducts?: SimplePromotionRow | null;
}

export interface SimplePromotionRow {
  readonly id: number;
  readonly name: string;
  readonly startDate: string;
  readonly endDate: string;
  readonly type: PromotionTypeConstant;
  readonly discountType: PromotionDiscountTypeConstant;
  readonly amount: number;
  readonly isAllProducts?: number | null;
  readonly promotionVariants?: readonly number[] | null;
}
