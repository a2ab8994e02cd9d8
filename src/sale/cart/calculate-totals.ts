import { DiscountTypeConstant } from '../../calc/pos-core/enums/cart-enums';
import { type SellType, TaxationType } from '../../core/app-constants';
import { roundAmount } from '../../core/money/money-helpers';
import { PrecisionMath } from '../../core/money/precision-math';
import type { CartLine } from './cart-line';
import { toLibraryCart } from './library-cart';
import {
  calculateLineTotals,
  calculateTaxValue,
  findTax,
  getLineDiscount,
  getLinePromotionDiscount,
} from './line-totals';
import type { CartRules, SaleTotals } from './sale-cart';
import { checkPrice, checkPriceAfterPromotion } from './sale-checks';

const { add, subtract, multiply } = PrecisionMath;

/** What either back end records of a cart. The tax of a line is that before the general discount. */
interface CartAmounts {
  readonly subtotal: number;
  readonly tax: number;
  readonly total: number;
  readonly lines: readonly { readonly tax: number; readonly promotion: number }[];
}

/** The lines with their taxes, and everything that is shown of the cart. */
export function calculateTotals(
  lines: readonly CartLine[],
  priceMode: SellType,
  discountShare: number,
  rules: CartRules,
): { lines: readonly CartLine[]; totals: Omit<SaleTotals, 'discountBase'> } {
  const amounts = rules.isPosReborn
    ? libraryAmounts(lines, priceMode, discountShare, rules)
    : lineAmounts(lines, discountShare, rules);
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
      subtotal,
      promotions,
      // What is left between the others, without the noise of their last decimals.
      discount: Math.max(0, roundAmount(subtract(add(subtotal, tax), add(promotions, total)))),
      tax,
      promotionRows: lines.flatMap((line, position) =>
        line.promotionId === ''
          ? []
          : {
              promotion: line.promotion,
              promotionId: line.promotionId,
              promotionDiscountType: line.promotionDiscountType,
              calculatedPromotionAmount: amounts.lines[position]?.promotion ?? 0,
            },
      ),
      itemCount: sumOf(lines.map(({ quantity }) => quantity)),
      refusedLines: lines.flatMap((line) => {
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
  discountShare: number,
  { taxes, priceConfiguration, register }: CartRules,
): CartAmounts {
  const isInclusive = priceConfiguration.sellTaxStatus === TaxationType.INCLUSIVE;
  const discounted = (amount: number) => multiply(amount, subtract(1, discountShare));
  const priced = lines.map((line) => {
    const totals = calculateLineTotals(line, taxes, priceConfiguration, register);
    const promotion = getLinePromotionDiscount(line);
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
  const tax = discounted(sumOf(priced.map((line) => line.tax)));
  const price = discounted(sumOf(priced.map((line) => line.price)));
  return {
    subtotal: sumOf(priced.map(({ subtotal }) => subtotal)),
    tax,
    total: isInclusive ? price : add(price, tax),
    lines: priced,
  };
}

/** The newer back end records the calculation library’s cart as it is. */
function libraryAmounts(
  lines: readonly CartLine[],
  priceMode: SellType,
  discountShare: number,
  rules: CartRules,
): CartAmounts {
  const { amountSummary, lineItems } = toLibraryCart(lines, priceMode, discountShare, rules);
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
  return amounts.reduce((sum, amount) => add(sum, amount), 0);
}
