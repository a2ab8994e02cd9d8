import type { Cart, CartLineItem } from '../../../src/calc/pos-core/cart/cart-types';
import type { SalePayment } from '../../../src/calc/service-common/pos-invoice/sale-request';
import { isFields, listOf, numberOf, textOf, type Fields } from '../../http/fields';
import { refuse } from '../../http/request';
import { isMoney, readSalesman } from '../read-older-sale';

export type SoldCart = Pick<
  Cart,
  | 'id'
  | 'priceMode'
  | 'lineItems'
  | 'amountSummary'
  | 'discount'
  | 'discountSummary'
  | 'taxSummary'
  | 'promotionGroups'
>;

/**
 * A sale request of the newer API. The app has calculated the amounts, and the back end stores them without
 * calculating them again.
 */
export interface NewerSale {
  readonly cart: SoldCart;
  readonly registerId: number;
  readonly shiftId: number | undefined;
  readonly customerId: number | undefined;
  readonly payments: readonly SalePayment[];
  readonly salesman: { readonly id: number; readonly name: string } | undefined;
  readonly notes: string;
  /**
   * Despite the name, this is the date of supply that the receipt shows. If the cashier enters no date, the app sends
   * the time of the sale.
   */
  readonly paymentDueDate: string | undefined;
  readonly templateSettings: Fields;
}

/** Checks a sale request and converts it to a `NewerSale`. Refuses incomplete requests with status 400. */
export function readNewerSale(body: Fields): NewerSale {
  const { cart, customer, salesman, templateSettings } = body;
  if (!isFields(cart) || !textOf(cart.id)) refuse(400, 'cart.id is missing.');
  if (listOf(cart.lineItems).length === 0) refuse(400, 'products can not be empty.');
  if (!isSoldCart(cart)) refuse(400, 'The cart is not complete.');
  return {
    cart,
    registerId: numberOf(body.registerId) ?? 0,
    shiftId: numberOf(body.shiftId),
    customerId: isFields(customer) ? numberOf(customer.id) : undefined,
    payments: listOf(body.payments).map(readPayment).filter(isMoney),
    salesman: readSalesman(salesman),
    notes: textOf(body.notes) ?? '',
    paymentDueDate: textOf(body.paymentDueDate),
    templateSettings: isFields(templateSettings) ? templateSettings : {},
  };
}

function readPayment(payment: unknown): SalePayment {
  const amount = isFields(payment) ? numberOf(payment.amount) : undefined;
  const name = isFields(payment) ? textOf(payment.paymentMethodName) : undefined;
  if (!isFields(payment) || amount === undefined || name === undefined) {
    refuse(400, 'A payment needs its amount and its method.');
  }
  return {
    amount,
    PaymentMethod: { id: numberOf(payment.paymentMethodId), name, type: textOf(payment.paymentMethodType) },
  };
}

/** Checks only the cart fields that the back end needs to store the sale and to lower the stock. */
function isSoldCart(cart: Fields): cart is Fields & SoldCart {
  return (
    hasNumbers(cart.amountSummary, 'subtotal', 'total', 'totalTax', 'totalWithoutTax') &&
    hasNumbers(cart.discount, 'rate', 'total') &&
    isFields(cart.discountSummary) &&
    Array.isArray(cart.taxSummary) &&
    listOf(cart.lineItems).every(isSoldLine)
  );
}

function isSoldLine(line: unknown): line is CartLineItem {
  return (
    hasNumbers(line, 'variantId', 'quantity', 'totalWithoutTax', 'totalTax', 'total') &&
    isFields(line) &&
    typeof line.sku === 'string' &&
    hasNumbers(line.priceTaxExclusive, 'base', 'final') &&
    hasNumbers(line.tax, 'rate') &&
    ['discounts', 'extras', 'trackDetails', 'eCards', 'packs', 'composites'].every((name) =>
      Array.isArray(line[name]),
    )
  );
}

function hasNumbers(record: unknown, ...names: string[]): boolean {
  return isFields(record) && names.every((name) => Number.isFinite(record[name]));
}
