/*
 * Works out the amounts shown for a cart, along with the tax, promotion and possible refusal of
 * its lines. `rules.isPosReborn` decides whether the amounts come from the calculation library's
 * cart or from the arithmetic in `lineAmounts`. Both ways return the same structure, so the rest
 * of `calculateTotals` doesn't depend on the choice. Amounts stay unrounded until the totals are
 * put together, because rounding them earlier would add up small errors.
 */
import type { Cart } from '../../calc/pos-core/cart/cart-types';
import { DiscountTypeConstant } from '../../calc/pos-core/enums/cart-enums';
import { type SellType, TaxationType } from '../../core/app-constants';
import { roundAmount } from '../../core/money/money-helpers';
import { PrecisionMath } from '../../core/money/precision-math';
import type { CartLine } from './cart-line';
import { getDiscountBase, getDiscountShare } from './general-discount';
import { toLibraryCart } from './library-cart';
import {
  calculateLineTotals,
  calculateTaxValue,
  findTax,
  getLineDiscount,
  getLinePromotionDiscount,
} from './line-totals';
import type { CartRules, SaleCart } from './sale-cart';
import { checkPrice, checkPriceAfterPromotion } from './sale-checks';

/**
 * These functions are called without `PrecisionMath` in front of them, so they must not rely on
 * `this`.
 */
const { add, subtract, multiply } = PrecisionMath;

/** What either back end records of a cart. The tax of a line is that before the general discount. */
interface CartAmounts {
  readonly subtotal: number;
  readonly tax: number;
  readonly total: number;
  /**
   * Has one entry for each cart line, in the same order, because `calculateTotals` matches them by
   * position. A missing entry counts as no tax and no promotion.
   */
  readonly lines: readonly { readonly tax: number; readonly promotion: number }[];
}

/**
 * The lines with their taxes, and everything that is shown of the cart. Who has made the calculation
 * library’s cart already passes it too.
 */
export function calculateTotals(
  lines: readonly CartLine[],
  priceMode: SellType,
  rules: CartRules,
  libraryCart?: Cart,
): Pick<SaleCart, 'lines' | 'totals'> {
  // A `libraryCart` that is passed in is used without comparing it with `lines`, so it must have
  // been built from the same lines, price mode and rules. The older arithmetic ignores it.
  const amounts = rules.isPosReborn
    ? libraryAmounts(libraryCart ?? toLibraryCart({ lines, priceMode }, rules))
    : lineAmounts(lines, rules);
  const { subtotal, tax, total } = amounts;
  const promotions = sumOf(amounts.lines.map(({ promotion }) => promotion));
  return {
    lines: lines.map((line, position) => ({
      ...line,
      tax: amounts.lines[position]?.tax ?? 0,
      taxDetails: findTax(line.variant, rules.taxes, rules.register),
    })),
    totals: {
      total: roundAmount(total),
      subtotal: roundAmount(subtotal),
      promotions: roundAmount(promotions),
      // What is left between the others.
      discount: Math.max(0, roundAmount(subtract(add(subtotal, tax), add(promotions, total)))),
      tax: roundAmount(tax),
      promotionRows: lines.flatMap((line, position) =>
        line.promotionId === ''
          ? []
          : {
              promotion: line.promotion,
              promotionId: line.promotionId,
              promotionDiscountType: line.promotionDiscountType,
              calculatedPromotionAmount: roundAmount(amounts.lines[position]?.promotion ?? 0),
            },
      ),
      discountBase: getDiscountBase(lines),
      itemCount: sumOf(lines.map(({ quantity }) => quantity)),
      refusedLines: lines.flatMap((line) => {
        // The second check runs only if the first finds nothing, so a line reports at most one
        // refusal. Refused lines still count in the totals.
        const refusal =
          checkPrice(line.variant, line.priceAfterDiscount, rules) ??
          checkPriceAfterPromotion(line, rules, priceMode);
        return refusal ? { cartToken: line.cartToken, refusal } : [];
      }),
    },
  };
}

/** The arithmetic of the older back end. */
function lineAmounts(
  lines: readonly CartLine[],
  { taxes, priceConfiguration, register }: CartRules,
): CartAmounts {
  const isInclusive = priceConfiguration.sellTaxStatus === TaxationType.INCLUSIVE;
  // The part of the price that remains after the discount on the whole cart. If the share is 0.1,
  // this is 0.9.
  const left = subtract(1, getDiscountShare(lines));
  const priced = lines.map((line) => {
    const totals = calculateLineTotals(line, taxes, priceConfiguration, register);
    const promotion = getLinePromotionDiscount(line);
    // The subtotal and the promotion never include tax, even if the prices do. A product at 115
    // with 15 % tax has a subtotal of 100. `price` keeps the tax, because the total is calculated
    // from it.
    return {
      subtotal: isInclusive
        ? subtract(totals.subtotalWithoutPromotion, totals.taxValueWithoutPromotionDiscount)
        : totals.subtotalWithoutPromotion,
      price: subtract(totals.totalPrice, getLineDiscount(line)),
      tax: totals.totalTax,
      promotion: isInclusive
        ? subtract(promotion, calculateTaxValue(promotion, totals.taxDetails, priceConfiguration))
        : promotion,
    };
  });
  // The cart discount lowers tax and price by the same factor. With a factor of 0.9, a price of
  // 100 and a tax of 15 become 90 and 13.5, so the total is 103.5. If prices include tax, 115
  // becomes 103.5 directly, and adding the tax again would count it twice. The taxes of the single
  // lines aren't reduced.
  const tax = multiply(sumOf(priced.map((line) => line.tax)), left);
  const price = multiply(sumOf(priced.map((line) => line.price)), left);
  return {
    subtotal: sumOf(priced.map(({ subtotal }) => subtotal)),
    tax,
    total: isInclusive ? price : add(price, tax),
    lines: priced,
  };
}

/** The newer back end records the calculation library’s cart as it is. */
function libraryAmounts({ amountSummary, lineItems }: Cart): CartAmounts {
  // Only the first promotion discount of a line is read, and a line without one gets 0.
  return {
    subtotal: amountSummary.subtotal,
    tax: amountSummary.totalTax,
    total: amountSummary.total,
    lines: lineItems.map(({ totalTax, discounts }) => ({
      tax: totalTax,
      promotion: discounts.find(({ type }) => type === DiscountTypeConstant.Promotion)?.total ?? 0,
    })),
  };
}

function sumOf(amounts: readonly number[]): number {
  // Starting from 0 makes the sum of an empty cart 0 instead of an error.
  return amounts.reduce((sum, amount) => add(sum, amount), 0);
}
