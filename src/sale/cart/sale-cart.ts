import type { PromotionGroup } from '../../calc/pos-core/promotion/promotion-types';
import { DiscountType, SellType } from '../../core/app-constants';
import type { PosSetting } from '../../core/settings/pos-settings-service';
import type { PriceConfiguration, Tax, TaxConfiguration } from '../../core/settings/tax-service';
import type { Customer } from '../../offline/customers/customer';
import type { CategoryRecord } from '../../products/category-model';
import type { SellingPoint } from '../../products/stock/stock-availability';
import type { CartLine } from './cart-line';
import type { AssignedSalesman } from '../salesman/salesman';
import type { Refusal } from './checks/refusal';

/** The sale that is being put together. Every change makes a new one. */
export interface SaleCart {
  /** the newest first */
  readonly lines: readonly CartLine[];
  readonly priceMode: SellType;
  /**
   * Whether its prices include tax. It stays as it was with the first article: where the shop switches meanwhile, the
   * customer pays what the cart has shown. Absent until the shop’s way is known.
   */
  readonly priceConfiguration?: PriceConfiguration;
  /** The one that was chosen before a quotation brought its own: it returns with the next cart. */
  readonly priceModeBefore?: SellType;
  /** What a quotation brought, while its price list holds. */
  readonly quoted?: QuotedGoods;
  /** the one that counts */
  readonly generalDiscount: GeneralDiscount;
  /** The one that was given, while the lines’ own discounts take more off and count instead. */
  readonly idleDiscount?: GeneralDiscount;
  /** Who buys, once that is known. */
  readonly customer: Customer | null;
  /** Came with a quotation, and goes with its cart; one who was picked stays until something is sold. */
  readonly isCustomerQuoted?: boolean;
  /** Who is credited with this sale and the next ones. */
  readonly salesman: AssignedSalesman | null;
  readonly promotionGroups: readonly PromotionGroup[];
  /** The back end didn’t take its goods. */
  readonly isRefused?: true;
  /** One of the tabs takes money for it. */
  readonly isBeingPaid?: true;
  readonly totals: SaleTotals;
}

/** What the cashier decides; all else is calculated from it. */
export type CartContents = Omit<SaleCart, 'promotionGroups' | 'totals'>;

/** What a quotation puts into the cart. */
export type QuotedContents = Pick<
  SaleCart,
  'lines' | 'priceMode' | 'priceConfiguration' | 'quoted' | 'generalDiscount' | 'customer'
>;

export interface QuotedGoods {
  /** of each line, by its `cartToken` */
  readonly quantities: Readonly<Record<string, number>>;
  /** Only these may be sold at these prices. */
  readonly isLimit: boolean;
  /** What the discount on the whole quotation took off them, 0.1 for 10 %: known once the cart has them. */
  readonly discountShare?: number;
}

/** The discount on the whole sale. */
export interface GeneralDiscount {
  readonly type: typeof DiscountType.PERCENTAGE | typeof DiscountType.FIXED;
  /** percent or money; 0 for none */
  readonly amount: number;
}

/** Everything that is shown, charged, stored and printed of a cart, in whole halalas. */
export interface SaleTotals {
  /** what the customer pays */
  readonly total: number;
  /** How it comes about: subtotal − promotions − discount + tax. */
  readonly subtotal: number;
  readonly promotions: number;
  readonly discount: number;
  readonly tax: number;
  /** one for each line with a promotion, without tax */
  readonly promotionRows: readonly PromotionRow[];
  readonly itemCount: number;
  /** the most that a fixed general discount may take off */
  readonly discountBase: number;
  /** Nothing can be paid while there are any. */
  readonly refusedLines: readonly RefusedLine[];
}

export interface PromotionRow {
  readonly promotion: string;
  readonly promotionId: number | '';
  readonly promotionDiscountType: string;
  readonly calculatedPromotionAmount: number;
}

/** A line at a price that the merchant doesn’t allow. */
export interface RefusedLine {
  readonly cartToken: string;
  readonly refusal: Refusal;
}

/** What a cart is computed by. */
export interface CartRules {
  /** The newer back end records the sale as the calculation library computes it. */
  readonly isPosReborn: boolean;
  readonly register: SellingPoint;
  readonly priceConfiguration: PriceConfiguration;
  readonly taxConfiguration: TaxConfiguration;
  readonly taxes: readonly Tax[];
  readonly posSettings: readonly PosSetting[];
  /** with their parents */
  readonly categories: readonly CategoryRecord[];
  readonly weightUnit: string;
}

/** Those by which this cart is computed: its prices keep their meaning. */
export function rulesOf(
  { priceConfiguration }: Pick<SaleCart, 'priceConfiguration'>,
  rules: CartRules,
): CartRules {
  return priceConfiguration ? { ...rules, priceConfiguration } : rules;
}

export const noGeneralDiscount: GeneralDiscount = { type: DiscountType.PERCENTAGE, amount: 0 };

/** The discount on the whole sale as the cashier gave it, whether it counts or not. */
export function givenDiscount({ generalDiscount, idleDiscount }: CartContents): GeneralDiscount {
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

/** What stays when all lines are gone. */
export function cartAfter({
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
