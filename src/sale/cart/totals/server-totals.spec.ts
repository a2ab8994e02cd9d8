/*
 * Replays each cart sequence once per API and checks that the cart's total and tax equal those of
 * the resulting sale. For the older API, the finished lines become a sale request, from which an
 * invoice is calculated. For the newer one, the finished cart goes through `toLibraryCart` again.
 */
import { expect, it } from 'vitest';
import {
  invoiceOf,
  lineOf,
  requestOf,
  variantOf,
} from '../../../calc/service-common/pos-invoice/sale-data.testing';
import type { LegacySaleProduct } from '../../../calc/service-common/pos-invoice/sale-request';
import { formatAmount } from '../../../core/money/money-helpers';
import type { CartLine } from '../cart-line';
import { cartSequences, playSequence, rulesFor } from '../cart-sequences.testing';
import { toLibraryCart } from './library-cart';

it.each(cartSequences.map((sequence) => [sequence.name, sequence] as const))(
  'the back end of the older API calculates the same total as the cart: %s',
  (_, sequence) => {
    const { lines, totals, generalDiscount } = playSequence(sequence, false);
    const products = lines.map((line, position) => soldLine(line, position, generalDiscount.amount > 0));
    const request = requestOf(products, {
      taxation: sequence.taxation,
      generalDiscountAmount: generalDiscount.amount,
      generalDiscountType: generalDiscount.type,
    });
    const variants = products.map(({ sku }) => variantOf(sku));
    // The numbers are compared without formatting, so a difference of one halala fails.
    expect(invoiceOf(request, variants)).toMatchObject({
      totalTaxInclusive: totals.total,
      totalTax: totals.tax,
    });
  },
);

it.each(cartSequences)(
  'a sale stored with the newer API has the same total as the cart: $name',
  (sequence) => {
    const cart = playSequence(sequence, true);
    // The discount on the whole cart isn't passed separately, because `toLibraryCart` reads it
    // from the lines' `discountPercentage`.
    const { total, totalTax } = toLibraryCart(cart, rulesFor(sequence.taxation, true)).amountSummary;
    // The cart's totals are already rounded but the library's aren't, so both are compared as
    // formatted text.
    expect([total, totalTax].map((amount) => formatAmount(amount))).toEqual(
      [cart.totals.total, cart.totals.tax].map((amount) => formatAmount(amount)),
    );
  },
);

/**
 * Converts a cart line to the format of a sale request. If there is a discount on the whole sale, the discount on the
 * line doesn't apply.
 */
function soldLine(line: CartLine, position: number, hasGeneralDiscount: boolean): LegacySaleProduct {
  const { price, quantity, promotionId, promotionDiscountType, promotionAmount, extras } = line;
  // With a discount on the whole cart, `discountPercentage` holds the line's share, such as 0.1
  // for 10 %. The request already carries that discount, so the line sends 0.
  return lineOf(String(position + 1), {
    price,
    quantity,
    discountPercentage: hasGeneralDiscount ? 0 : line.discountPercentage,
    promotionId,
    promotionQuantity: Number(line.promotionQuantity),
    ...(promotionId !== '' && {
      promotion: { id: promotionId, discountType: promotionDiscountType, amount: promotionAmount },
    }),
    extras: extras.map((extra) => ({ id: extra.id, price: extra.price, quantity: extra.quantity })),
  });
}
