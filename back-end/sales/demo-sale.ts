import type { Cart, CartLineItem } from '../../src/calc/pos-core/cart/cart-types';
import { round, sum } from '../amounts';
import { asEntered } from '../catalogue/prices';
import type { Merchant, PaymentMethod } from '../state';
import { demoCart, type DemoCartLine } from './demo-cart';

/**
 * A short description of a demo sale. `newerSaleBody` and `olderSaleBody` convert the description into a request for
 * the newer or the older API.
 */
export interface DemoSale {
  readonly registerId: number;
  readonly lines: readonly DemoCartLine[];
  /** The discount on the whole invoice as a fraction: 0.1 is 10 %. */
  readonly invoiceDiscount?: number;
  /** The payment methods. Every method except the first has an amount. The first method pays the rest. */
  readonly paidWith: readonly [PaymentMethod, ...(readonly [PaymentMethod, number])[]];
  /** The amount that the customer will pay later. */
  readonly unpaid?: number | 'everything';
  readonly customerId?: number;
  readonly salesman?: { readonly id: number; readonly name: string };
  readonly notes?: string;
}

export function one(sku: string): DemoCartLine {
  return { sku, quantity: 1 };
}

export function newerSaleBody(merchant: Merchant, sale: DemoSale, id: string) {
  const { register, cart, payments } = prepare(merchant, sale, id);
  return {
    registerId: register.id,
    registerName: register.name,
    shiftId: register.shiftId,
    stockLocationId: register.locationId,
    customer: sale.customerId === undefined ? '' : { id: sale.customerId },
    salesman: sale.salesman ?? null,
    payments: payments.map(([method, amount]) => ({
      amount,
      paymentMethodId: method.id,
      paymentMethodName: method.name,
      paymentMethodType: method.type,
      type: method.type,
      status: 'Approved',
    })),
    cart,
    notes: sale.notes ?? '',
    paymentDueDate: new Date().toISOString(),
    templateSettings: merchant.templates.find(({ typeId }) => typeId === 1)?.settings ?? {},
  };
}

export function olderSaleBody(merchant: Merchant, sale: DemoSale, id: string) {
  const { register, cart, payments } = prepare(merchant, sale, id);
  return {
    registerId: register.id,
    shiftId: register.shiftId,
    userId: register.openedByUserId,
    customerId: sale.customerId ?? null,
    taxation: merchant.prices.sellTaxation,
    sellType: 'Retail',
    products: cart.lineItems.map((line) => olderLine(merchant, line)),
    payments: payments.map(([{ id: methodId, name, type }, amount]) => ({
      PaymentMethod: { id: methodId, name, type },
      amount,
    })),
    generalDiscountAmount: (sale.invoiceDiscount ?? 0) * 100,
    generalDiscountType: 'percentage',
    restForCustomer: 0,
    salesmanDetails: sale.salesman ?? null,
    promotionGroups: cart.promotionGroups,
    transactionReferenceId: id,
    notes: sale.notes ?? '',
  };
}

function prepare(merchant: Merchant, sale: DemoSale, id: string) {
  const register = merchant.registers.find((candidate) => candidate.id === sale.registerId);
  if (!register) throw new Error(`Register ${sale.registerId} does not exist.`);
  const { invoiceDiscount, unpaid = 0 } = sale;
  const cart = demoCart(merchant, register.locationId, sale.lines, { id, invoiceDiscount });
  const paid = unpaid === 'everything' ? 0 : round(cart.amountSummary.total) - unpaid;
  return { register, cart, payments: paymentsOf(sale, paid) };
}

function paymentsOf({ paidWith: [first, ...others] }: DemoSale, total: number): [PaymentMethod, number][] {
  const rest = round(total - sum(others.map(([, amount]) => amount)));
  const payments: [PaymentMethod, number][] = [
    [first, rest],
    ...others.map(([method, amount]): [PaymentMethod, number] => [method, amount]),
  ];
  return payments.filter(([, amount]) => amount > 0);
}

function olderLine({ prices, catalogue }: Merchant, line: Cart['lineItems'][number]) {
  const asSold = (price: number) => asEntered(price, prices.sellTaxation, line.tax.rate * 100);
  const [promotion] = line.promotionDetails;
  const discount = line.discounts.find(({ type }) => type === 'Product');
  const tracks = line.trackDetails.filter(({ quantity }) => quantity > 0);
  const serials = tracks.map(({ trackNo }) => trackNo);
  return {
    id: line.productId,
    sku: line.sku,
    name: line.name,
    quantity: line.quantity,
    price: asSold(line.priceTaxExclusive.base),
    discountPercentage: (discount?.rate ?? 0) * 100,
    promotionId: promotion?.id ?? '',
    // In the cart, "get one free" looks the same as "100 % off". The request needs the original type of the discount,
    // so read it from the catalogue.
    promotion: promotion && {
      ...promotion,
      discountType: catalogue.promotions.get(promotion.id)?.discountType,
    },
    promotionQuantity: promotion?.applicableQuantity ?? 0,
    extras: line.extras
      .filter(({ quantity }) => quantity > 0)
      .map(({ id, quantity, priceTaxExclusive }) => ({
        id,
        quantity,
        price: asSold(priceTaxExclusive.base),
      })),
    ...(line.type === 'package'
      ? { childrens: tracks.length === 0 ? [] : [contentOf(line, serials)] }
      : line.trackType === 'serial'
        ? { serials }
        : { batches: tracks }),
    ecards: line.productType === 'ecard' ? line.eCards.slice(0, line.quantity).map(({ code }) => code) : [],
  };
}

/**
 * Returns the part of a sale request that lists the serial numbers of the units in a pack, such as both phones in a
 * pack of two. As in requests from the app, `sku` is the SKU of the pack, not the SKU of the phone.
 */
function contentOf({ sku, trackType }: CartLineItem, trackNos: readonly string[]) {
  return {
    sku,
    serials: trackType === 'serial' ? trackNos : [],
    batches: trackType === 'batch' ? trackNos.map((trackNo) => ({ trackNo })) : [],
  };
}
