import type { TrackTypeConstant } from '../../shared-types/product-enums';
import type { TaxTypeConstant } from '../../shared-types/tax-type-constant';
import type { DiscountTypeConstant, ErrorCodes, TaxMethodConstant } from '../enums/cart-enums';
import type { AmountTypeConstant, SaleTypeConstant } from '../enums/common-enums';
import type { PromotionTypeConstant, VariantTypesConstant } from '../enums/offline-pos-enums';
import type { Promotion, PromotionDetails, PromotionGroup } from '../promotion/promotion-types';

/*
 * The types of a cart and everything in it. The back end gets carts as JSON, so renaming a field changes the API.
 *
 * In all of these types:
 * - amounts don't include tax, except for the `total` of a cart, a line or an extra, the prices in `priceTaxInclusive`,
 *   and the fields with "WithTax" in their name;
 * - tax and discount rates are fractions, such as 0.15 for 15 %.
 */

/** Whether the cart has retail or wholesale prices. Promotions only apply to retail prices. */
export type PriceMode = SaleTypeConstant;

/** Whether the amounts that the cashier types include tax. If they do, the cart stores them without the tax. */
export type TaxMode = TaxTypeConstant;

export interface Cart {
  readonly id: string;
  /** The lines of the cart, the newest one first. */
  readonly lineItems: readonly CartLineItem[];
  readonly priceMode: PriceMode;
  readonly taxMode: TaxMode;
  readonly note: string;
  /** The merchant's product categories. The cart only stores them; they don't affect any amount. */
  readonly categories: readonly unknown[];
  readonly promotionGroups: readonly PromotionGroup[];
  /** The discount on the whole invoice. */
  readonly discount: CartDiscount;
  readonly taxSummary: readonly TaxSummaryEntry[];
  readonly discountSummary: DiscountSummary;
  readonly amountSummary: AmountSummary;
  /** The total discount of each promotion. */
  readonly promotionSummary: readonly CartDiscount[];
  readonly validationSettings: ValidationSettings;
  readonly validationErrors: CartValidationErrors;
}

/** The fields that a product variant, such as a T-shirt in size M, has in common with its cart line. */
interface SoldVariant {
  readonly variantId: number;
  readonly sku: string;
  readonly name: string;
  readonly productName: string;
  readonly imageUrl: string;
  /** The number of units in stock at the shop. In the cart of a return, the number of units that were sold. */
  readonly availableQuantity: number;
  readonly categoryIds: readonly number[];
  /** The promotions of the variant. Only the first one is applied. */
  readonly promotions: readonly Promotion[];
  /** The product type as the catalogue spells it, such as "simple", "composite" or "ecard". */
  readonly productType: string;
  readonly trackType?: TrackTypeConstant;
  readonly trackDetails: readonly TrackDetail[];
  readonly composites: readonly CartComposite[];
  /**
   * The single products inside a pack, or inside the packs in a gift basket. Selling the pack or the basket lowers the
   * stock of these single products.
   */
  readonly packs: readonly CartPack[];
  /** For a digital gift card: the codes that haven't been sold yet. The customer gets one code for each unit. */
  readonly eCards: readonly CartECard[];
  readonly cost?: number;
  /** The weight unit, such as "kg". Empty for products that aren't sold by weight. */
  readonly unit?: string;
  readonly manageStockLevel?: boolean;
}

export interface CartLineItem extends SoldVariant {
  readonly id: string;
  readonly productId?: number;
  /** The number of units, or the weight for products that are sold by weight. */
  readonly quantity: number;
  readonly priceTaxExclusive: LinePrices;
  readonly priceTaxInclusive: LinePrices;
  /**
   * The discounts on the line, in this order: the promotion, the cashier's discount on the line, and the line's share
   * of the invoice discount.
   */
  readonly discounts: readonly CartDiscount[];
  readonly tax: LineItemTax;
  /** The tax on the line. Like all totals of a line, it is calculated before the invoice discount is taken off. */
  readonly totalTax: number;
  /** The price of all units and their extras, before any discount. */
  readonly subtotal: number;
  readonly subtotalWithTax: number;
  readonly totalWithoutTax: number;
  readonly total: number;
  /** The sum of the line's promotion and the cashier's discount on the line. Doesn't include the invoice discount. */
  readonly totalDiscount: number;
  /** The promotion of the line, as a list with one entry. The list is empty if the line gets no promotion. */
  readonly promotionDetails: readonly PromotionDetails[];
  /**
   * Set to "conditional" if the discount depends on what else the customer buys, for example "buy two, get one free".
   */
  readonly promotionType?: PromotionTypeConstant;
  readonly type?: VariantTypesConstant;
  readonly extras: readonly CartLineItemExtra[];
}

/** The prices of one unit of a line or of an extra. */
export interface LinePrices {
  /**
   * The price before discounts. This is usually the list price. If the cashier types a higher price, `base` is the
   * typed price. If the cashier types a lower price, `base` stays the same, and the difference is stored as a discount.
   */
  readonly base: number;
  readonly retail: number;
  readonly wholesale: number;
  /**
   * The price of one unit after the promotion and the cashier's discount on the line, but before the invoice discount.
   */
  readonly final: number;
  /** The price of all extras on one unit of the line. */
  readonly extrasTotal: number;
}

export interface CartDiscount {
  /** The ID of the promotion that gives this discount. Other discounts have no ID. */
  readonly id?: number;
  readonly name: string;
  /** The discount as a fraction of the price, even if the cashier typed an amount of money. */
  readonly rate: number;
  readonly amountType: AmountTypeConstant;
  readonly type: DiscountTypeConstant;
  readonly unitAmount: number;
  readonly total: number;
}

/** A tax as the catalogue describes it, without calculated amounts. */
export interface Tax {
  readonly id?: number;
  readonly name?: string;
  readonly code?: string;
  /** The overall tax rate, which is used to show prices with tax. The tax to pay is calculated from `taxLines`. */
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
  /** The tax on one unit with its extras, after the promotion and the cashier's discount on the line. */
  readonly unitAmount: number;
  readonly total: number;
}

export interface TaxLine extends TaxRateLine {
  readonly unitAmount: number;
  readonly total: number;
}

/** The total of one tax on the whole invoice, after the invoice discount. */
export interface TaxSummaryEntry {
  readonly total: number;
  readonly id?: number;
  readonly name?: string;
  readonly rate: number;
  readonly code?: string;
  /**
   * The amount on which this tax is charged: the total price, before tax, of all lines that this tax applies to.
   * Discounts on single lines are already subtracted, but the discount on the whole invoice isn't.
   */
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
  /** The highest discount rate allowed, such as 0.2 for 20 %. If the limit is 1, any discount is allowed. */
  readonly discountLimit: number;
}

export interface DiscountLimitFinding {
  readonly discount: number;
  readonly discountLimit: number;
}

/**
 * The errors of one cart line, with a key for each rule that the line breaks. The object is empty if the line has no
 * errors.
 */
export interface LineItemErrors {
  readonly [ErrorCodes.DiscountLimitExceeded]?: DiscountLimitFinding;
  readonly [ErrorCodes.CostGreaterThanPrice]?: { readonly cost: number; readonly price: number };
  readonly [ErrorCodes.InsufficientStock]?: {
    readonly quantity: number;
    readonly availableQuantity: number;
  };
}

export interface CartValidationErrors {
  /** One entry for each cart line, in the order of the lines. */
  readonly lineItemErrors: readonly LineItemErrors[];
  readonly [ErrorCodes.DiscountLimitExceeded]?: DiscountLimitFinding;
}

/**
 * A serial number or a batch. `quantity` is the number of units on the cart line that have this number or are from this
 * batch.
 */
export interface TrackDetail {
  readonly id: number;
  readonly trackNo: string;
  readonly availableQuantity: number;
  readonly quantity: number;
}

/** A product variant inside another variant, such as a bottle in a six-pack, or a six-pack in a gift basket. */
export interface ContainedVariant {
  readonly id: number;
  readonly productId: number;
  readonly variantId: number;
  readonly availableQuantity: number;
  readonly name: string;
  /** How many units of this variant one pack or gift basket contains, such as 6 bottles. The default is 1. */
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

/** The properties that an extra, such as extra cheese on a pizza, has both in the catalogue and on a cart line. */
interface ExtraIdentity {
  readonly name: string;
  readonly id: number;
  /**
   * If the extra is linked to a product, each sold extra lowers the stock of this product by `rate` units. The default
   * is 1.
   */
  readonly rate?: number;
  readonly price: number;
  /** Whether the extra is linked to a product, whose stock is lowered when the extra is sold. */
  readonly isPartOfOtherProduct?: boolean;
  // The fields below describe the linked product. They are missing if the extra isn't linked to a product.
  readonly productId?: number;
  readonly sku?: string;
  readonly type?: string;
  readonly packs?: readonly CartPack[];
  readonly cost?: number;
  readonly unit?: string;
  readonly availableQuantity?: number;
  readonly manageStockLevel?: boolean;
}

/** An extra on a cart line, such as extra cheese on a pizza. All amounts are for one unit of the line: one pizza. */
export interface CartLineItemExtra extends ExtraIdentity {
  readonly variantId: number;
  /** How many of this extra each unit of the line has, for example 2 if every burger has two slices of cheese. */
  readonly quantity: number;
  readonly priceTaxExclusive: LinePrices;
  readonly priceTaxInclusive: LinePrices;
  /** The extra's share of the invoice discount. Empty if the invoice has no discount. */
  readonly discounts: readonly CartDiscount[];
  readonly tax: LineItemTax;
  readonly totalDiscount: number;
  readonly totalTax: number;
  readonly subtotal: number;
  readonly subtotalWithTax: number;
  readonly totalWithoutTax: number;
  readonly total: number;
}

/** An extra that the catalogue offers for a product variant, such as extra cheese for a large pizza. */
export interface CartExtra extends ExtraIdentity {
  readonly variantId?: number;
  readonly tax: Tax;
}

export interface CartVariant extends SoldVariant {
  readonly productId: number;
  readonly retailPrice: number;
  readonly wholesalePrice: number;
  readonly tax: Tax;
  readonly type: VariantTypesConstant;
  readonly extras: readonly CartExtra[];
  readonly isSellable?: boolean;
}

/** A line of an earlier sale, whose products can be returned. */
export interface InvoiceVariant {
  readonly name: string;
  readonly sku: string;
  readonly variantId: number;
  readonly taxConfig: Tax;
  /** The price of one unit without tax, after the promotion but before the `discounts`. */
  readonly sellPrice: number;
  readonly cost?: number;
  readonly quantity: number;
  readonly discounts?: readonly InvoiceVariantDiscount[] | null;
  readonly manageStockLevel?: boolean;
  /**
   * The details of the variant that was sold. When the customer returns it, the app copies them from the sale to the
   * line of the return.
   */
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

/** A discount on a line of an earlier sale. The back end may send the rate and the amounts as strings. */
export interface InvoiceVariantDiscount {
  readonly name: string;
  readonly rate: number | string;
  readonly amountType: AmountTypeConstant;
  readonly type: DiscountTypeConstant;
  readonly unitAmount: number | string;
  readonly total: number | string;
}

/**
 * Identifies a line of a cart, or an extra of a line. If there is a line or an extra at the position `index`, the other
 * keys are ignored.
 */
export interface LineItemSearch {
  readonly index?: number;
  readonly id?: string | number;
  readonly variantId?: number;
  readonly sku?: string;
}
