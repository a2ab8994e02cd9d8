import type { Promotion, PromotionDetails } from '../../calc/pos-core/promotion/promotion-types';
import type { Tax } from '../../core/settings/tax-service';
import type { ECard, ExtraLocation, OfferedExtra, ProductVariant } from '../../products/variant-types';

/**
 * A line of the cart. The device stores lines in this format, so renaming a field breaks stored carts. Unless a field
 * says otherwise, amounts are per unit, and the cart's `priceConfiguration` says whether they include tax. Lines are
 * immutable: every change creates a new line.
 */
export interface CartLine extends LinePromotion {
  /** The ID of the line, unique within its cart. */
  readonly cartToken: string;
  /** The same value as `cartToken`. The app never reads this field, but it belongs to the format of stored carts. */
  readonly key: string;
  /** The sold variant. Its stock data lists only the serial numbers that are sold on this line. */
  readonly variant: ProductVariant;
  readonly sku: string;
  readonly name: string;
  readonly image: string | null;
  /**
   * The number of units. For a pack, this is the number of packs. For a product that is sold by weight, this is the
   * weight.
   */
  readonly quantity: number;
  readonly price: number;
  /** The price before the cashier changed it. Missing if the price wasn't changed. */
  readonly mainPrice?: number;
  readonly actualCost: number;
  /**
   * The discount that the cashier gave on this line, in percent, such as 10. If `discountUpdated` is `true`, the
   * discount on the whole cart applies instead, and this field contains that discount as a fraction, such as 0.1.
   */
  readonly discountPercentage: number;
  readonly discountUpdated: boolean;
  readonly discount: number;
  readonly priceAfterDiscount: number;
  /**
   * A copy of the discount that the cashier gave on this line. Set only while a promotion or a discount on the whole
   * cart replaces that discount, so that the app can restore it later.
   */
  readonly ownDiscount?: OwnDiscount;
  readonly retailPrice: number;
  readonly wholeSalePrice: number;
  readonly retailPriceAfterDiscount: number;
  readonly extras: readonly ExtraEntry[];
  readonly ecards: readonly ECard[];
  /** The tax on all units of the line, calculated before the discount on the whole cart is subtracted. */
  readonly tax: number;
  readonly taxDetails: Tax | null;
  /**
   * This field and the next two fields never change. They only exist because older code that reads stored carts expects
   * them.
   */
  readonly generalDiscountPercentage: 0;
  readonly varientFlag: false;
  readonly expand: false;
}

export type OwnDiscount = Pick<CartLine, 'discountPercentage' | 'discount' | 'priceAfterDiscount'>;

/**
 * The promotion that applies to a line. If the line has no promotion, fields such as `promotion` and `promotionId` are
 * empty strings.
 */
export interface LinePromotion {
  /** The name of the promotion. */
  readonly promotion: string;
  readonly promotionId: number | '';
  /** An amount of money or a percentage, depending on `promotionDiscountType`. */
  readonly promotionAmount: number | '';
  readonly promotionDiscountType: string;
  readonly promotionStartDate: string | null;
  readonly promotionEndDate: string | null;
  /** The number of units on the line that get the promotion. */
  readonly promotionQuantity: number | '';
  readonly promotionPayload: PromotionDetails | null;
  readonly hasPromotion: PromotionDetails | Promotion | false;
  /** The amount that the promotion takes off the price of one unit. */
  readonly calculatedPromotionAmount: number | '';
  readonly priceAfterPromotion?: number;
}

/** An extra that the cashier chose for the product on a line, such as cheese on a burger. */
export interface ExtraEntry {
  readonly id: number;
  readonly name: string;
  /** The price of a single extra, such as one slice of cheese, even if each unit of the product comes with several. */
  readonly price: number;
  /** How many of this extra come with one unit of the product, such as 2 for a burger with double cheese. */
  readonly quantity: number;
  readonly extra: Partial<Omit<OfferedExtra, 'VariantExtraLocations'>> & {
    readonly VariantExtraLocations?: readonly Omit<ExtraLocation, 'extraId'>[];
  };
}
