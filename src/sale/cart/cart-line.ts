import type { Promotion, PromotionDetails } from '../../calc/pos-core/promotion/promotion-types';
import type { Tax } from '../../core/settings/tax-service';
import type { ECard, ExtraLocation, OfferedExtra, ProductVariant } from '../../products/variant-types';

/**
 * A line of the cart. The device stores lines in this format, so renaming a field breaks stored carts. Amounts are per
 * unit and include tax if the merchant's prices do. Lines are never changed in place.
 */
export interface CartLine extends LinePromotion {
  /** The ID of the line, unique within its cart. */
  readonly cartToken: string;
  /** Always the same as `cartToken`. */
  readonly key: string;
  /** The sold variant. If it has serial numbers, its stock row lists only the chosen serial numbers. */
  readonly variant: ProductVariant;
  readonly sku: string;
  readonly name: string;
  readonly image: string | null;
  /** The number of units: packs if the variant is a pack, or the weight if it is sold by weight. */
  readonly quantity: number;
  readonly price: number;
  /** The price before the cashier changed it. Missing if the price wasn't changed. */
  readonly mainPrice?: number;
  readonly actualCost: number;
  /**
   * The line's own discount in percent. If `discountUpdated` is set, this is the line's share of the discount on the
   * whole cart instead, as a fraction such as 0.1.
   */
  readonly discountPercentage: number;
  readonly discountUpdated: boolean;
  readonly discount: number;
  readonly priceAfterDiscount: number;
  /** The line's own discount, kept while a promotion or the discount on the whole cart applies instead. */
  readonly ownDiscount?: OwnDiscount;
  readonly retailPrice: number;
  readonly wholeSalePrice: number;
  readonly retailPriceAfterDiscount: number;
  readonly extras: readonly ExtraEntry[];
  readonly ecards: readonly ECard[];
  /** The tax on the whole line, before the discount on the whole cart. */
  readonly tax: number;
  readonly taxDetails: Tax | null;
  /**
   * These three fields always have the same values. They only exist because older code that reads stored carts expects
   * them.
   */
  readonly generalDiscountPercentage: 0;
  readonly varientFlag: false;
  readonly expand: false;
}

export type OwnDiscount = Pick<CartLine, 'discountPercentage' | 'discount' | 'priceAfterDiscount'>;

/** The promotion that applies to a line. Most fields are empty strings if the line has no promotion. */
export interface LinePromotion {
  /** The name of the promotion. */
  readonly promotion: string;
  readonly promotionId: number | '';
  /** An amount of money or a percentage, as `promotionDiscountType` says. */
  readonly promotionAmount: number | '';
  readonly promotionDiscountType: string;
  readonly promotionStartDate: string | null;
  readonly promotionEndDate: string | null;
  /** The number of units on the line that get the promotion. */
  readonly promotionQuantity: number | '';
  readonly promotionPayload: PromotionDetails | null;
  readonly hasPromotion: PromotionDetails | Promotion | false;
  /** The amount that the promotion takes off one unit. `priceAfterPromotion` is the price of such a unit. */
  readonly calculatedPromotionAmount: number | '';
  readonly priceAfterPromotion?: number;
}

/** An extra that the cashier chose for a line. */
export interface ExtraEntry {
  readonly id: number;
  readonly name: string;
  /** The price of one extra. */
  readonly price: number;
  /** The number of these extras on each unit of the line. */
  readonly quantity: number;
  readonly extra: Partial<Omit<OfferedExtra, 'VariantExtraLocations'>> & {
    readonly VariantExtraLocations?: readonly Omit<ExtraLocation, 'extraId'>[];
  };
}
