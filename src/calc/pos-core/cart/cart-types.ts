import type { TrackTypeConstant } from '../../shared-types/product-enums';
import type { TaxTypeConstant } from '../../shared-types/tax-type-constant';
import type { DiscountTypeConstant, ErrorCodes, TaxMethodConstant } from '../enums/cart-enums';
import type { AmountTypeConstant, SaleTypeConstant } from '../enums/common-enums';
import type { PromotionTypeConstant, VariantTypesConstant } from '../enums/offline-pos-enums';
import type { Promotion, PromotionDetails, PromotionGroup } from '../promotion/promotion-types';

/*
 * A cart and everything in it. The records travel to the back end as JSON, so every field name is
 * a wire name. Throughout:
 * - money is without tax, unless the name says "WithTax" or it stands in `priceTaxInclusive`;
 * - rates are fractions, 0.15 for 15 %, for taxes and discounts alike;
 * - "per unit" means per one unit of the line's own quantity.
 */

/** Which list price a new line starts from; promotions count only at retail. */
export type PriceMode = SaleTypeConstant;

/** Whether the amounts that a user types include tax. Stored amounts are the same in both modes. */
export type TaxMode = TaxTypeConstant;

export interface Cart {
  readonly id: string;
  /** The newest line first. */
  readonly lineItems: readonly CartLineItem[];
  readonly priceMode: PriceMode;
  readonly taxMode: TaxMode;
  readonly note: string;
  /** The merchant's category tree, carried for the caller and never read here. */
  readonly categories: readonly unknown[];
  readonly promotionGroups: readonly PromotionGroup[];
  /** The discount on the whole invoice. */
  readonly discount: CartDiscount;
  readonly taxSummary: readonly TaxSummaryEntry[];
  readonly discountSummary: DiscountSummary;
  readonly amountSummary: AmountSummary;
  /** One entry for each promotion. */
  readonly promotionSummary: readonly CartDiscount[];
  readonly validationSettings: ValidationSettings;
  readonly validationErrors: CartValidationErrors;
}

/** What a line takes over from the variant that it sells. */
interface SoldVariant {
  readonly variantId: number;
  readonly sku: string;
  readonly name: string;
  readonly productName: string;
  readonly imageUrl: string;
  /** Stock at the location; on a return, the units that were sold. */
  readonly availableQuantity: number;
  readonly categoryIds: readonly number[];
  /** Promotions attached to the variant; only the first one is applied. */
  readonly promotions: readonly Promotion[];
  /** As the catalogue gives it, such as "simple", "composite" or "ecard". */
  readonly productType: string;
  readonly trackType?: TrackTypeConstant;
  readonly trackDetails: readonly TrackDetail[];
  readonly composites: readonly CartComposite[];
  /**
   * What a package contains. A composite brings what those of its parts contain that are packages; the
   * `id` of each pack is then the variant of its package.
   */
  readonly packs: readonly CartPack[];
  /** Unsold codes of the variant. */
  readonly eCards: readonly CartECard[];
  readonly cost?: number;
  /** Weight unit; empty for goods that are not weighed. */
  readonly unit?: string;
  readonly manageStockLevel?: boolean;
}

export interface CartLineItem extends SoldVariant {
  readonly id: string;
  readonly productId?: number;
  /** Counts the variant's unit, or its weight unit for weighed goods. */
  readonly quantity: number;
  readonly priceTaxExclusive: LinePrices;
  readonly priceTaxInclusive: LinePrices;
  /** The promotion first, then product discounts, then the line's share of the invoice discount. */
  readonly discounts: readonly CartDiscount[];
  readonly tax: LineItemTax;
  /** Before the invoice discount, like every total of a line. */
  readonly totalTax: number;
  /** Price and extras times the quantity, before any discount. */
  readonly subtotal: number;
  readonly subtotalWithTax: number;
  readonly totalWithoutTax: number;
  readonly total: number;
  /** Promotion and product discounts. */
  readonly totalDiscount: number;
  /** The promotion applied by the last calculation: none or one. */
  readonly promotionDetails: readonly PromotionDetails[];
  /** Type of the promotion that makes units of this line cheaper because others were bought. */
  readonly promotionType?: PromotionTypeConstant;
  readonly type?: VariantTypesConstant;
  readonly extras: readonly CartLineItemExtra[];
}

/** Unit prices of a line or an extra. */
export interface LinePrices {
  /** The price sold at before discounts: the list price, or a higher one typed in. */
  readonly base: number;
  readonly retail: number;
  readonly wholesale: number;
  /** `base` less promotion and product discounts; the invoice discount is not taken off. */
  readonly final: number;
  /** The extras of one unit of the line. */
  readonly extrasTotal: number;
}

export interface CartDiscount {
  /** The promotion, on discounts that come from one. */
  readonly id?: number;
  readonly name: string;
  /** Fraction of the price, whichever way the discount was given. */
  readonly rate: number;
  readonly amountType: AmountTypeConstant;
  readonly type: DiscountTypeConstant;
  readonly unitAmount: number;
  readonly total: number;
}

/** A tax as the catalogue gives it, without amounts. */
export interface Tax {
  readonly id?: number;
  readonly name?: string;
  readonly code?: string;
  /** Overall rate, used to show prices with tax. The amounts come from the tax lines. */
  readonly rate: number;
  readonly taxLines: readonly TaxRateLine[];
}

export interface TaxRateLine {
  readonly id?: number;
  readonly name?: string;
  readonly rate: number;
  readonly taxId?: number;
  readonly type: TaxMethodConstant;
}

export interface LineItemTax extends Tax {
  readonly taxLines: readonly TaxLine[];
  /** Tax on one unit after promotion and product discounts, extras included. */
  readonly unitAmount: number;
  readonly total: number;
}

export interface TaxLine extends TaxRateLine {
  readonly unitAmount: number;
  readonly total: number;
}

/** What the invoice owes of one tax, after the invoice discount. */
export interface TaxSummaryEntry {
  readonly total: number;
  readonly id?: number;
  readonly name?: string;
  readonly rate: number;
  readonly code?: string;
  /** What the lines were taxed on, before the invoice discount. */
  readonly taxableAmount: number;
  readonly taxLines: readonly TaxSummaryLine[];
}

export interface TaxSummaryLine extends TaxRateLine {
  readonly total: number;
}

export interface AmountSummary {
  readonly total: number;
  readonly subtotal: number;
  readonly totalTax: number;
  readonly totalDiscounts: number;
  readonly totalWithoutTax: number;
  readonly subtotalWithTax: number;
}

export type DiscountSummary = Readonly<Record<DiscountTypeConstant, number>>;

export interface ValidationSettings {
  readonly allowInsufficientStock: boolean;
  readonly allowCostGreaterThanPrice: boolean;
  /** Largest discount rate allowed; 1 allows every discount. */
  readonly discountLimit: number;
}

export interface DiscountLimitFinding {
  readonly discount: number;
  readonly discountLimit: number;
}

/** What the checks found on one line; empty when all is well. */
export interface LineItemErrors {
  readonly [ErrorCodes.DiscountLimitExceeded]?: DiscountLimitFinding;
  readonly [ErrorCodes.CostGreaterThanPrice]?: { readonly cost: number; readonly price: number };
  readonly [ErrorCodes.InsufficientStock]?: {
    readonly quantity: number;
    readonly availableQuantity: number;
  };
}

export interface CartValidationErrors {
  /** One for each line, in the order of the lines. */
  readonly lineItemErrors: readonly LineItemErrors[];
  readonly [ErrorCodes.DiscountLimitExceeded]?: DiscountLimitFinding;
}

/** A serial number or a batch of a variant, and what is taken of it. */
export interface TrackDetail {
  readonly id: number;
  readonly trackNo: string;
  readonly availableQuantity: number;
  readonly quantity: number;
}

/** A variant that is contained in what is sold: a member of a package or a part of a composite. */
export interface ContainedVariant {
  readonly id: number;
  readonly productId: number;
  readonly variantId: number;
  readonly availableQuantity: number;
  readonly name: string;
  /** Units in one unit of the line; one when absent. */
  readonly rate?: number;
  readonly sku: string;
  readonly cost?: number;
  readonly type: string;
}
export type CartPack = ContainedVariant;
export type CartComposite = ContainedVariant;

export interface CartECard {
  readonly id: number;
  readonly code: string;
}

/** What a line's extra and the extra that the catalogue offers have in common. */
interface ExtraIdentity {
  readonly name: string;
  readonly id: number;
  /** Units of the extra's variant in one extra; one when absent. */
  readonly rate?: number;
  readonly price: number;
  /** The extra is stock of another product. */
  readonly isPartOfOtherProduct?: boolean;
  // The rest comes from the extra's own variant, which it may not have.
  readonly productId?: number;
  readonly sku?: string;
  readonly type?: string;
  readonly packs?: readonly CartPack[];
  readonly cost?: number;
  readonly unit?: string;
  readonly availableQuantity?: number;
  readonly manageStockLevel?: boolean;
}

/** An add-on of a line. Its amounts are for one unit of the line. */
export interface CartLineItemExtra extends ExtraIdentity {
  readonly variantId: number;
  /** Extras on each unit of the line. */
  readonly quantity: number;
  readonly priceTaxExclusive: LinePrices;
  readonly priceTaxInclusive: LinePrices;
  /** The extra's share of the invoice discount, when there is one. */
  readonly discounts: readonly CartDiscount[];
  readonly tax: LineItemTax;
  readonly totalDiscount: number;
  readonly totalTax: number;
  readonly subtotal: number;
  readonly subtotalWithTax: number;
  readonly totalWithoutTax: number;
  readonly total: number;
}

/** An add-on that the catalogue offers with a variant. */
export interface CartExtra extends ExtraIdentity {
  readonly variantId?: number;
  readonly tax: Tax;
}

/** A catalogue variant offered for sale. */
export interface CartVariant extends SoldVariant {
  readonly productId: number;
  readonly retailPrice: number;
  readonly wholesalePrice: number;
  readonly tax: Tax;
  readonly type: VariantTypesConstant;
  readonly extras: readonly CartExtra[];
  readonly isSellable?: boolean;
}

/** A line of a sold invoice, offered for return. */
export interface InvoiceVariant {
  readonly name: string;
  readonly sku: string;
  readonly variantId: number;
  readonly taxConfig: Tax;
  /** The unit price to refund. */
  readonly sellPrice: number;
  readonly cost?: number;
  readonly quantity: number;
  readonly discounts?: readonly InvoiceVariantDiscount[] | null;
  readonly manageStockLevel?: boolean;
  /** Absent on the lines of the return screen. */
  readonly meta?: {
    readonly productId?: number;
    readonly type?: VariantTypesConstant;
    readonly trackType?: TrackTypeConstant;
    readonly trackDetails?: readonly TrackDetail[];
    readonly composites?: readonly CartComposite[];
    readonly packs?: readonly CartPack[];
    readonly extras?: readonly CartLineItemExtra[];
    readonly unit?: string;
  };
}

/** A sold discount; the back end may write its numbers as text. */
export interface InvoiceVariantDiscount {
  readonly name: string;
  readonly rate: number | string;
  readonly amountType: AmountTypeConstant;
  readonly type: DiscountTypeConstant;
  readonly unitAmount: number | string;
  readonly total: number | string;
}

/** Names a line of a cart, or an extra of a line. A position wins over the other keys. */
export interface LineItemSearch {
  readonly index?: number;
  readonly id?: string | number;
  readonly variantId?: number;
  readonly sku?: string;
}
