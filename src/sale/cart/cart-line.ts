import type { Promotion, PromotionDetails } from '../../calc/pos-core/promotion/promotion-types';
import type { Tax } from '../../core/settings/tax-service';
import type { ECard, ExtraLocation, OfferedExtra, ProductVariant } from '../../products/variant-types';

/**
 * A line of the cart as the device stores it, so every name is a stored name. Money is per unit and as
 * the merchant sells, with or without tax. A line is never changed in place.
 */
export interface CartLine extends LinePromotion {
  /** Tells the lines of a cart apart for as long as they live. */
  readonly cartToken: string;
  /** the same as `cartToken` */
  readonly key: string;
  /** with the serial numbers that were chosen as the tracks of its stock row */
  readonly variant: ProductVariant;
  readonly sku: string;
  readonly name: string;
  readonly image: string | null;
  /** packs for a pack, kilograms for weighed goods */
  readonly quantity: number;
  readonly price: number;
  /** the price before the cashier changed it; absent when nobody did */
  readonly mainPrice?: number;
  readonly actualCost: number;
  /** The line’s own discount in percent; with `discountUpdated` its share of the general one, 0.1 for 10 %. */
  readonly discountPercentage: number;
  readonly discountUpdated: boolean;
  readonly discount: number;
  readonly priceAfterDiscount: number;
  /** The line’s own discount, while something else counts in its place. */
  readonly ownDiscount?: OwnDiscount;
  readonly retailPrice: number;
  readonly wholeSalePrice: number;
  readonly retailPriceAfterDiscount: number;
  readonly extras: readonly ExtraEntry[];
  readonly ecards: readonly ECard[];
  /** the tax of the whole line, before the general discount */
  readonly tax: number;
  readonly taxDetails: Tax | null;
  /** Older readers of the stored cart expect these three; nothing here sets them. */
  readonly generalDiscountPercentage: 0;
  readonly varientFlag: false;
  readonly expand: false;
}

export type OwnDiscount = Pick<CartLine, 'discountPercentage' | 'discount' | 'priceAfterDiscount'>;

/** What a promotion writes into a line; empty texts where there is none. */
export interface LinePromotion {
  /** its name */
  readonly promotion: string;
  readonly promotionId: number | '';
  /** money or percent, as `promotionDiscountType` says */
  readonly promotionAmount: number | '';
  readonly promotionDiscountType: string;
  readonly promotionStartDate: string | null;
  readonly promotionEndDate: string | null;
  /** units of the line that get it */
  readonly promotionQuantity: number | '';
  readonly promotionPayload: PromotionDetails | null;
  readonly hasPromotion: PromotionDetails | Promotion | false;
  /** what it takes off one unit, and what such a unit then costs */
  readonly calculatedPromotionAmount: number | '';
  readonly priceAfterPromotion?: number;
}

/** An extra that was chosen for a line. */
export interface ExtraEntry {
  readonly id: number;
  readonly name: string;
  /** of one extra */
  readonly price: number;
  /** extras with each unit of the line */
  readonly quantity: number;
  readonly extra: Partial<Omit<OfferedExtra, 'VariantExtraLocations'>> & {
    readonly VariantExtraLocations?: readonly Omit<ExtraLocation, 'extraId'>[];
  };
}
