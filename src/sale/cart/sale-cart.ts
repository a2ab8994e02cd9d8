import type { PromotionGroup } from '../../calc/pos-core/promotion/promotion-types';
import { DiscountType, SellType } from '../../core/app-constants';
import type { PosSetting } from '../../core/settings/pos-settings-service';
import type { PriceConfiguration, Tax, TaxConfiguration } from '../../core/settings/tax-service';
import type { Customer } from '../../offline/customers/customer';
import type { CategoryRecord } from '../../products/category-model';
import type { SellingPoint } from '../../products/stock/stock-availability';
import type { AssignedSalesman } from '../salesman/salesman';
import type { CartLine } from './cart-line';
import type { Refusal } from './checks/refusal';

/** The cart of the current sale. Carts are immutable: every change creates a new one. */
export interface SaleCart {
  /** The lines of the cart, the newest one first. */
  readonly lines: readonly CartLine[];
  readonly priceMode: SellType;
  /**
   * Whether the prices of this cart include tax. This is decided when the first product is added: if the merchant
   * switches the setting later, the customer still pays the amount that the cart has shown. Missing until the setting
   * is known.
   */
  readonly priceConfiguration?: PriceConfiguration;
  /** The price mode from before a quotation changed it. The next cart uses this mode again. */
  readonly priceModeBefore?: SellType;
  /**
   * The quantities and the discount of the quotation in this cart. Removed when the cashier switches between retail and
   * wholesale prices.
   */
  readonly quoted?: QuotedTerms;
  /** The discount on the whole cart that currently applies. */
  readonly generalDiscount: GeneralDiscount;
  /**
   * The discount on the whole cart that the cashier entered, if it doesn't apply because the lines' own discounts take
   * more off.
   */
  readonly idleDiscount?: GeneralDiscount;
  /** The buyer, or `null` if no customer was selected. */
  readonly customer: Customer | null;
  /**
   * Whether the customer came with a quotation. Such a customer is removed with the cart's lines. A customer who was
   * selected by the cashier stays until a sale is completed.
   */
  readonly isCustomerQuoted?: boolean;
  /** The salesman who gets the credit for this sale and the next ones. */
  readonly salesman: AssignedSalesman | null;
  readonly promotionGroups: readonly PromotionGroup[];
  /** Set if the back end refused to sell the products in this cart. */
  readonly isRefused?: true;
  /** Set while one of the app's tabs takes the payment for this cart. */
  readonly isBeingPaid?: true;
  readonly totals: SaleTotals;
}

/** The part of a cart that the cashier decides. Everything else is calculated from it. */
export type CartContents = Omit<SaleCart, 'promotionGroups' | 'totals'>;

/** The content that a quotation puts into the cart. */
export type QuotedContents = Pick<
  SaleCart,
  'lines' | 'priceMode' | 'priceConfiguration' | 'quoted' | 'generalDiscount' | 'customer'
>;

export interface QuotedTerms {
  /** The quoted quantity of each line, by the line's `cartToken`. */
  readonly quantities: Readonly<Record<string, number>>;
  /**
   * Whether only the quoted quantities can be sold, because the cashier has no permission to sell at these prices
   * otherwise.
   */
  readonly isLimit: boolean;
  /**
   * The discount on the whole quotation as a fraction, such as 0.1 for 10 %. Missing until the products are in the
   * cart.
   */
  readonly discountShare?: number;
}

/** The discount on the whole cart. */
export interface GeneralDiscount {
  readonly type: typeof DiscountType.PERCENTAGE | typeof DiscountType.FIXED;
  /** A percentage or an amount of money, as `type` says. 0 means that there is no discount. */
  readonly amount: number;
}

/** The amounts of a cart as they are displayed, charged, stored and printed, rounded to whole halalas. */
export interface SaleTotals {
  /** The amount that the customer pays. */
  readonly total: number;
  /** The amounts that make up the total: subtotal − promotions − discount + tax. */
  readonly subtotal: number;
  readonly promotions: number;
  readonly discount: number;
  readonly tax: number;
  /** One row for each line with a promotion. Its amounts don't include tax. */
  readonly promotionRows: readonly PromotionRow[];
  readonly itemCount: number;
  /** The highest possible amount of a fixed discount on the whole cart. */
  readonly discountBase: number;
  /** The lines whose price isn't allowed. The cart can't be paid while there are any. */
  readonly refusedLines: readonly RefusedLine[];
}

export interface PromotionRow {
  readonly promotion: string;
  readonly promotionId: number | '';
  readonly promotionDiscountType: string;
  readonly calculatedPromotionAmount: number;
}

/** A line whose price the merchant's settings don't allow. */
export interface RefusedLine {
  readonly cartToken: string;
  readonly refusal: Refusal;
}

/** The settings that the calculation of a cart depends on. */
export interface CartRules {
  /** Whether the newer API family is used. Its back end stores a sale with the amounts from the calculation library. */
  readonly isPosReborn: boolean;
  readonly register: SellingPoint;
  readonly priceConfiguration: PriceConfiguration;
  readonly taxConfiguration: TaxConfiguration;
  readonly taxes: readonly Tax[];
  readonly posSettings: readonly PosSetting[];
  /** The merchant's categories, each with its parents. */
  readonly categories: readonly CategoryRecord[];
  readonly weightUnit: string;
}

/**
 * Returns the rules for an existing cart. Whether its prices include tax stays as it was when the cart was started,
 * even if the merchant has switched this setting in the meantime.
 */
export function rulesOf(
  { priceConfiguration }: Pick<SaleCart, 'priceConfiguration'>,
  rules: CartRules,
): CartRules {
  return priceConfiguration ? { ...rules, priceConfiguration } : rules;
}

export const noGeneralDiscount: GeneralDiscount = { type: DiscountType.PERCENTAGE, amount: 0 };

/** Returns the discount on the whole cart that the cashier entered, even if it doesn't apply at the moment. */
export function enteredCartDiscount({ generalDiscount, idleDiscount }: CartContents): GeneralDiscount {
  return idleDiscount ?? generalDiscount;
}

export const emptyTotals: SaleTotals = {
  total: 0,
  subtotal: 0,
  promotions: 0,
  discount: 0,
  tax: 0,
  promotionRows: [],
  itemCount: 0,
  discountBase: 0,
  refusedLines: [],
};

/**
 * Returns the empty cart that follows this one. The salesman stays, and so does a customer whom the cashier selected.
 */
export function nextCart({
  priceMode,
  priceModeBefore = priceMode,
  customer,
  isCustomerQuoted,
  salesman,
}: CartContents): SaleCart {
  return { ...emptyCart(priceModeBefore), customer: isCustomerQuoted ? null : customer, salesman };
}

export function emptyCart(priceMode: SellType = SellType.Retail): SaleCart {
  return {
    lines: [],
    priceMode,
    generalDiscount: noGeneralDiscount,
    customer: null,
    salesman: null,
    promotionGroups: [],
    totals: emptyTotals,
  };
}
