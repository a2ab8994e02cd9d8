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
   * Whether the prices in this cart include tax. The cart keeps the merchant's setting from when the first product was
   * added. If the merchant changes the setting later, the total therefore stays the same. Missing while the cart is
   * empty, or if the app hasn't loaded the setting yet.
   */
  readonly priceConfiguration?: PriceConfiguration;
  /** The price mode (retail or wholesale) before the quotation was loaded. The next cart returns to this mode. */
  readonly priceModeBefore?: SellType;
  /**
   * The quantities and the discount that the quotation in this cart promises. Missing if the cart has no quotation.
   * Also missing once the cashier switches between retail and wholesale prices, because the quotation's terms only
   * apply to the quoted prices.
   */
  readonly quoted?: QuotedTerms;
  /**
   * The discount on the whole cart. Its amount is 0 if the discounts on single lines save the customer more, because
   * the two kinds of discount can't be combined.
   */
  readonly generalDiscount: GeneralDiscount;
  /**
   * The cashier's discount on the whole cart, if it currently doesn't apply because the discounts on single lines save
   * the customer more. The app keeps this discount, because it can apply again later.
   */
  readonly idleDiscount?: GeneralDiscount;
  readonly customer: Customer | null;
  /**
   * Whether the customer was taken from a quotation. Such a customer is removed when the cart is emptied. A customer
   * whom the cashier selected stays until a sale is completed.
   */
  readonly isCustomerQuoted?: boolean;
  /**
   * The salesman who is credited with this sale. The same salesman stays selected for the next sales until the cashier
   * chooses another one.
   */
  readonly salesman: AssignedSalesman | null;
  readonly promotionGroups: readonly PromotionGroup[];
  /**
   * Set if the back end refused the sale, for example because the price of one product is too low. Every user may then
   * delete lines, even without the usual permission, so that the cashier can remove the refused product and sell the
   * rest.
   */
  readonly isRefused?: true;
  /** Set while the cart is being paid for, in this tab or another one. */
  readonly isBeingPaid?: true;
  readonly totals: SaleTotals;
}

/** A cart without the fields that are always calculated from the other fields. */
export type CartContents = Omit<SaleCart, 'promotionGroups' | 'totals'>;

export type QuotedContents = Pick<
  SaleCart,
  'lines' | 'priceMode' | 'priceConfiguration' | 'quoted' | 'generalDiscount' | 'customer'
>;

export interface QuotedTerms {
  /** The quoted quantity of each line. The keys are the IDs of the lines (`cartToken`). */
  readonly quantities: Readonly<Record<string, number>>;
  /**
   * Whether the quoted quantities are an upper limit. This is the case if the quotation has wholesale prices that the
   * cashier normally isn't allowed to give. These prices are allowed only for the quoted units.
   */
  readonly isLimit: boolean;
  /**
   * The discount on the whole quotation as a fraction, such as 0.1 for 10 %. Used to check whether the sale exceeds the
   * cashier's discount limit. Missing while the quotation is still being loaded into the cart.
   */
  readonly discountShare?: number;
}

/** The discount on the whole cart. */
export interface GeneralDiscount {
  readonly type: typeof DiscountType.PERCENTAGE | typeof DiscountType.FIXED;
  /** A percentage or an amount of money, depending on `type`. 0 means that there is no discount. */
  readonly amount: number;
}

/**
 * The amounts of a cart, rounded to whole halalas (0.01 SAR). The app shows, charges, stores and prints these amounts.
 */
export interface SaleTotals {
  /** The amount that the customer pays: subtotal − promotions − discount + tax. */
  readonly total: number;
  readonly subtotal: number;
  readonly promotions: number;
  readonly discount: number;
  readonly tax: number;
  /**
   * The promotions to list below the cart: one row for each cart line that has a promotion. The amounts exclude tax.
   */
  readonly promotionRows: readonly PromotionRow[];
  readonly itemCount: number;
  /** The highest amount that the cashier can enter as a fixed discount on the whole cart. */
  readonly discountBase: number;
  /**
   * The lines whose price isn't allowed, for example because it is below cost. The cart can't be paid for while this
   * list has entries.
   */
  readonly refusedLines: readonly RefusedLine[];
}

export interface PromotionRow {
  readonly promotion: string;
  readonly promotionId: number | '';
  readonly promotionDiscountType: string;
  readonly calculatedPromotionAmount: number;
}

/** A line whose price isn't allowed, and the reason, for example that the price is below cost. */
export interface RefusedLine {
  readonly cartToken: string;
  readonly refusal: Refusal;
}

/** The settings that the calculation of a cart depends on. */
export interface CartRules {
  /**
   * Whether the app uses the newer API. With the newer API, the app calculates the amounts (in `src/calc/pos-core`) and
   * the back end stores them. With the older API, the back end calculates the total itself.
   */
  readonly isPosReborn: boolean;
  readonly register: SellingPoint;
  readonly priceConfiguration: PriceConfiguration;
  readonly taxConfiguration: TaxConfiguration;
  readonly taxes: readonly Tax[];
  readonly posSettings: readonly PosSetting[];
  /** The merchant's categories, each with its parent categories. */
  readonly categories: readonly CategoryRecord[];
  readonly weightUnit: string;
}

/**
 * Returns the settings for calculating an existing cart. Prices in the cart include or exclude tax as they did when the
 * cart was started, even if the merchant has changed this setting since.
 */
export function rulesOf(
  { priceConfiguration }: Pick<SaleCart, 'priceConfiguration'>,
  rules: CartRules,
): CartRules {
  return priceConfiguration ? { ...rules, priceConfiguration } : rules;
}

export const noGeneralDiscount: GeneralDiscount = { type: DiscountType.PERCENTAGE, amount: 0 };

/**
 * Returns the discount that the cashier entered for the whole cart. This discount may be inactive at the moment,
 * because discounts on single lines replace it.
 */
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
 * Returns an empty cart, for use after a sale or when the cashier has removed all products. The new cart keeps the
 * salesman. It also keeps the customer, unless the customer came from a quotation. After a sale, the caller must remove
 * the customer, because the next sale is for another customer.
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
