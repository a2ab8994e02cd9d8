import { isFields, listOf, numberOf, textOf, type Fields } from '../http/fields';
import { refuse } from '../http/request';
import type { StoredInvoice, StoredLine } from '../sales/invoice-book';
import type { Merchant, PaymentMethod } from '../state';

/**
 * A return request, converted from the format of the back end's older or newer API. All quantities and amounts are
 * positive.
 */
export interface ReturnRequest {
  readonly reference: string;
  readonly sale: StoredInvoice;
  readonly products: readonly ReturnedProduct[];
  /**
   * The IDs of the returned promotion groups. A group contains, for example, the three products of "buy two, get one
   * free", and can only be returned as a whole.
   */
  readonly groupIds: readonly number[];
  readonly payments: readonly Refund[];
  readonly notes: string;
  readonly supplyDate: string | undefined;
}

export interface ReturnedProduct {
  readonly line: StoredLine;
  /**
   * The number of returned units at the normal price. `cheaperQuantity` is the number of returned units that a
   * promotion had made cheaper, such as the free unit of "buy two, get one free".
   */
  readonly quantity: number;
  readonly cheaperQuantity: number;
  readonly tracks: readonly { readonly trackNo: string; readonly quantity: number }[];
}

export interface Refund {
  readonly method: { readonly id?: number; readonly name: string; readonly type?: string };
  readonly amount: number;
}

/**
 * Whether the refund lowers the customer's debt instead of being paid to the customer. The app sends such a refund with
 * the type "DebitCard", although no card is involved, and without the ID of a payment method.
 */
export function isAgainstDebt({ method }: Refund): boolean {
  return method.id === undefined && method.type === 'DebitCard';
}

export function readOlderReturn(merchant: Merchant, body: Fields): ReturnRequest {
  const sale = saleOf(merchant, body.saleInvoiceId);
  return {
    reference: textOf(body.transactionReferenceId) || refuse(400, 'transactionReferenceId is missing.'),
    sale,
    products: recordsIn(body.products).map((product) => ({
      line: lineOf(sale, product.sellVariantId),
      quantity: -quantityIn(product, 'quantity'),
      cheaperQuantity: -quantityIn(product, 'promotionQuantity'),
      tracks: [
        ...listOf(product.selectedSerials).map((trackNo) => ({ trackNo: String(trackNo), quantity: 1 })),
        ...recordsIn(product.selectedBatches ?? []).map(trackIn),
      ],
    })),
    groupIds: listOf(body.promotionGroupIds).map(Number),
    payments: recordsIn(body.payments ?? []).map(({ PaymentMethod: method, amount }) =>
      refund(merchant, isFields(method) ? method : {}, numberOf(amount)),
    ),
    notes: textOf(body.notes) ?? '',
    supplyDate: textOf(body.supplyDate),
  };
}

export function readNewerReturn(merchant: Merchant, body: Fields): ReturnRequest {
  const sale = saleOf(merchant, body.sellInvoiceId);
  const cart = isFields(body.cart) ? body.cart : {};
  const groupIds = listOf(cart.promotionGroups)
    .filter(isFields)
    .map(({ id }) => Number(id));
  return {
    reference: textOf(cart.id) || refuse(400, 'cart.id is missing.'),
    sale,
    products: recordsIn(cart.lineItems).map((item) => {
      const line = lineOf(sale, item.id);
      const cheaperQuantity = cheaperUnitsIn(sale, groupIds, line);
      return {
        line,
        quantity: quantityIn(item, 'quantity') - cheaperQuantity,
        cheaperQuantity,
        tracks: recordsIn(item.trackDetails ?? [])
          .map(trackIn)
          .filter(({ quantity }) => quantity > 0),
      };
    }),
    groupIds,
    payments: recordsIn(body.payments ?? []).map(
      ({ amount, paymentMethodId: id, paymentMethodName: name, paymentMethodType: type }) =>
        refund(merchant, { id, name, type }, numberOf(amount)),
    ),
    notes: sale.notes,
    supplyDate: sale.supplyDate,
  };
}

/**
 * Returns how many of the returned units of a line were cheaper because of a promotion. `groupIds` says which promotion
 * groups the customer returns. A group contains, for example, the three products of "buy two, get one free".
 */
function cheaperUnitsIn(sale: StoredInvoice, groupIds: readonly number[], { sno }: StoredLine): number {
  return sale.promotionGroups
    .filter(isFields)
    .filter(({ id }) => groupIds.includes(Number(id)))
    .flatMap(({ yLineItemQuantities }) => listOf(yLineItemQuantities))
    .filter(isFields)
    .filter(({ lineItemId }) => Number(lineItemId) === sno)
    .reduce((units, { quantity }) => units + Number(quantity), 0);
}

function saleOf({ invoices }: Merchant, id: unknown): StoredInvoice {
  const sale = invoices.get(numberOf(id) ?? 0);
  return sale?.type === 'POSSale' ? sale : refuse(400, 'The sale that this return belongs to is unknown.');
}

function lineOf({ lines }: StoredInvoice, id: unknown): StoredLine {
  return lines.find((line) => line.id === numberOf(id)) ?? refuse(400, 'This product is not in the sale.');
}

/**
 * Reads a refund. The older API sends negative amounts and the newer API positive ones, but the result is always
 * positive.
 */
function refund({ paymentMethods }: Merchant, method: Fields, amount: number | undefined): Refund {
  if (amount === undefined) refuse(400, 'A payment needs its amount.');
  const known: PaymentMethod | undefined = paymentMethods.find(({ id }) => id === numberOf(method.id));
  const given = { name: textOf(method.name) ?? '', type: textOf(method.type) };
  return { method: known ?? given, amount: Math.abs(amount) };
}

function trackIn(track: Fields): ReturnedProduct['tracks'][number] {
  return { trackNo: String(track.trackNo), quantity: Math.abs(quantityIn(track, 'quantity')) };
}

function quantityIn(fields: Fields, name: string): number {
  return numberOf(fields[name] ?? 0) ?? refuse(400, `${name} must be a number.`);
}

function recordsIn(value: unknown): readonly Fields[] {
  return Array.isArray(value) ? value.filter(isFields) : refuse(400, 'The return is not complete.');
}
