import type { Cart } from '../../../calc/pos-core/cart/cart-types';
import { DiscountTypeConstant } from '../../../calc/pos-core/enums/cart-enums';
import { TaxationType } from '../../../core/app-constants';
import { roundAmount, roundAsPrinted } from '../../../core/money/money-helpers';
import { PrecisionMath, sumOf } from '../../../core/money/precision-math';
import { roundTotals, type TotalRows } from '../../../core/money/round-totals';
import { checkDiscountedPrice, checkPrice, checkPriceAfterPromotion } from '../checks/sale-checks';
import type { CartRules, SaleCart } from '../sale-cart';
import { getDiscountBase } from './general-discount';
import { toLibraryCart } from './library-cart';
import { calculateLineTotals, calculateTaxValue, findTax, getLinePromotionDiscount } from './line-totals';
import { getOlderInvoiceTotal } from './older-invoice-total';

const { add, subtract } = PrecisionMath;

/**
 * The amounts of a cart, calculated in the same way as in the back end. `tax` takes the discount on the whole cart into
 * account, but the taxes in `lines` don't.
 */
interface CartAmounts extends Pick<TotalRows, 'subtotal' | 'tax' | 'total'> {
  /** Rounds an amount to whole halalas (0.01 SAR) in the same way as the back end. */
  readonly round: (amount: number) => number;
  readonly lines: readonly { readonly tax: number; readonly promotion: number }[];
}

export function calculateTotals(
  cart: Pick<SaleCart, 'lines' | 'priceMode' | 'generalDiscount' | 'promotionGroups'>,
  rules: CartRules,
): Pick<SaleCart, 'lines' | 'totals'> {
  const { lines, priceMode } = cart;
  const amounts = rules.isPosReborn ? libraryAmounts(toLibraryCart(cart, rules)) : lineAmounts(cart, rules);
  const { subtotal, tax, total } = amounts;
  const promotions = sumOf(amounts.lines.map(({ promotion }) => promotion));
  return {
    lines: lines.map((line, position) => ({
      ...line,
      tax: amounts.lines[position]?.tax ?? 0,
      taxDetails: findTax(line.variant, rules.taxes, rules.register),
    })),
    totals: {
      ...roundTotals({
        subtotal,
        promotions,
        // Calculate the discount from the other amounts, so that all amounts add up to the total.
        discount: Math.max(0, subtract(add(subtotal, tax), add(promotions, total))),
        tax: amounts.round(tax),
        total: amounts.round(total),
      }),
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
        const refusal =
          checkPrice(line.variant, line.priceAfterDiscount, rules) ??
          checkPriceAfterPromotion(line, rules, priceMode) ??
          checkDiscountedPrice(line, rules);
        return refusal ? { cartToken: line.cartToken, refusal } : [];
      }),
    },
  };
}

/**
 * Calculates the amounts of a cart for shops that use the older of the back end's two APIs. The total comes from
 * `getOlderInvoiceTotal`, which has to match the total that the back end calculates for the sale.
 */
function lineAmounts(cart: Pick<SaleCart, 'lines' | 'generalDiscount'>, rules: CartRules): CartAmounts {
  const { taxes, priceConfiguration, register } = rules;
  const isInclusive = priceConfiguration.sellTaxStatus === TaxationType.INCLUSIVE;
  const priced = cart.lines.map((line) => {
    const totals = calculateLineTotals(line, taxes, priceConfiguration, register);
    const promotion = getLinePromotionDiscount(line);
    return {
      subtotal: isInclusive
        ? subtract(totals.subtotalWithoutPromotion, totals.taxValueWithoutPromotionDiscount)
        : totals.subtotalWithoutPromotion,
      tax: totals.totalTax,
      promotion: isInclusive
        ? subtract(promotion, calculateTaxValue(promotion, totals.taxDetails, priceConfiguration))
        : promotion,
    };
  });
  return {
    ...getOlderInvoiceTotal(cart, rules),
    subtotal: sumOf(priced.map(({ subtotal }) => subtotal)),
    lines: priced,
  };
}

/**
 * Returns the amounts that the calculation library (`src/calc/pos-core`) has calculated. This function is for shops
 * that use the newer of the back end's two APIs. With this API, the back end stores exactly these amounts, so the cart
 * has to show the same ones.
 */
function libraryAmounts({ amountSummary, lineItems }: Cart): CartAmounts {
  return {
    subtotal: amountSummary.subtotal,
    tax: amountSummary.totalTax,
    total: amountSummary.total,
    round: roundAsPrinted,
    lines: lineItems.map(({ totalTax, discounts }) => ({
      tax: totalTax,
      promotion: discounts.find(({ type }) => type === DiscountTypeConstant.Promotion)?.total ?? 0,
    })),
  };
}
