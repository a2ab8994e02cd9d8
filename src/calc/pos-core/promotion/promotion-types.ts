import type {
  PromotionDiscountTypeConstant,
  PromotionItemTypeConstant,
  PromotionTypeConstant,
} from '../enums/offline-pos-enums';

/**
 * A promotion as the catalogue attaches it to a variant. A conditional promotion has two sides:
 * X, the items to buy (the fields of this record), and Y, the items that become cheaper.
 */
export interface Promotion {
  readonly id: number;
  readonly name: string;
  /** A promotion without a type gives nothing. */
  readonly type?: PromotionTypeConstant;
  readonly discountType: PromotionDiscountTypeConstant;
  /** Money off each unit as its price is shown, or percent from 0 to 100, by `discountType`. */
  readonly amount: number;
  /** Units to buy for each application of a conditional promotion. */
  readonly quantity: number;
  readonly startDate: string;
  readonly endDate: string;
  /** 1 when the promotion covers all products. */
  readonly isAll: number;
  /** What `itemIds` holds. */
  readonly itemType: PromotionItemTypeConstant;
  readonly itemIds: readonly number[];
  /** Conditional promotions only. */
  readonly y?: PromotionYSide;
}

export interface PromotionYSide {
  /** Units that get the discount in each application. */
  readonly quantity: number;
  readonly isAll: number | boolean;
  readonly itemType: PromotionItemTypeConstant;
  readonly itemIds: readonly number[];
}

/** Units of one cart line. */
export interface LineItemQuantity {
  readonly lineItemId: number;
  readonly variantId: number;
  /** Lowered in place while the engine runs. */
  quantity: number;
  /** Set by the cart's engine, which orders units by it; the older back end's engine leaves it out. */
  readonly price?: number;
}

/** An input line of the promotion engine, which lowers its quantities while it hands out units. */
export interface PromotionLineItem {
  /** The caller's key of the line; the cart passes the line's position. */
  readonly lineItemId: number;
  readonly variantId: number;
  /** The variant's category and its ancestors. */
  readonly categoryIds: readonly number[];
  /** Unit price by which lines are ordered and discounts compared. */
  readonly price: number;
  readonly priceExclusive?: number;
  readonly promotion?: Promotion | null;
  quantity: number;
  readonly taxType?: string;
  /** The cart lines that were grouped into this one. */
  xLineItemQuantities?: LineItemQuantity[];
}

/** One application of a conditional promotion: what was bought and what became cheaper by it. */
export interface PromotionGroup {
  readonly id: number;
  readonly promotionId: number;
  readonly xLineItemQuantities: readonly LineItemQuantity[];
  /** At most one entry for each line. */
  yLineItemQuantities: readonly LineItemQuantity[];
}

/** A promotion as applied to one line. */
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
  /** Units of the line that get the discount. */
  applicableQuantity: number;
}

export interface LineItemPromotion {
  readonly lineItem: PromotionLineItem;
  readonly promotionDetails: PromotionDetails;
}

export interface PromotionEngineResult {
  readonly lineItemPromotions: LineItemPromotion[];
  readonly promotionGroups: PromotionGroup[];
  /** The promotion of every line that was looked at, once for each line that carries it. */
  readonly promotions: Promotion[];
}

/** The promotions that may apply to a variant now, as the promotion store answers. */
export interface ActivePromotions {
  readonly productSpecific: readonly Promotion[];
  readonly categorySpecific: readonly Promotion[];
  readonly forAllProducts: readonly Promotion[];
}

/** The older promotion store's answer for a variant. */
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
