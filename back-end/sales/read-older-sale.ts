import type {
  LegacySaleInvoicePayload,
  LegacySaleProduct,
  SalePayment,
  SoldBatch,
  SoldChild,
} from '../../src/calc/service-common/pos-invoice/sale-request';
import type { RecordedPromotion } from '../../src/calc/service-common/product/product-variant';
import { isFields, listOf, numberOf, textOf, type Fields } from '../http/fields';
import { refuse } from '../http/request';

/**
 * A sale request of the older API, after `readOlderSale` has read it. Optional fields that the app didn't send are
 * filled with their default values.
 */
export interface OlderSale extends LegacySaleInvoicePayload {
  readonly payments: readonly SalePayment[];
  readonly sellType: string;
  readonly generalDiscountAmount: number;
  readonly generalDiscountType: string | undefined;
  readonly restForCustomer: number;
  readonly promotionGroups: readonly unknown[];
  readonly transactionReferenceId: string;
  readonly supplyDate: string | undefined;
  readonly notes: string;
  readonly salesman: { readonly id: number; readonly name: string } | undefined;
}

/**
 * Reads a sale request of the older API, in which numbers may be strings. Throws an error if a required field is
 * missing or invalid. Doesn't check `registerId`, because the caller looks up the register anyway.
 */
export function readOlderSale(body: Fields): OlderSale {
  return {
    registerId: numberOf(body.registerId) ?? 0,
    shiftId: numberOf(body.shiftId),
    userId: numberOf(body.userId),
    customerId: numberOf(body.customerId),
    taxation: textOf(body.taxation) ?? '',
    sellType: textOf(body.sellType) ?? 'Retail',
    products: recordsIn(body.products, 'products').map(readLine),
    payments: recordsIn(body.payments ?? [], 'payments')
      .map(readPayment)
      .filter(isMoney),
    generalDiscountAmount: amountIn(body, 'generalDiscountAmount', 0),
    generalDiscountType: textOf(body.generalDiscountType),
    restForCustomer: amountIn(body, 'restForCustomer', 0),
    salesman: readSalesman(body.salesmanDetails),
    supplyDate: textOf(body.supplyDate),
    promotionGroups: listOf(body.promotionGroups),
    transactionReferenceId:
      textOf(body.transactionReferenceId) || refuse(400, 'transactionReferenceId is missing.'),
    notes: textOf(body.notes) ?? '',
  };
}

/**
 * Reads the salesman of a sale. Returns `undefined` if `salesman` has no ID. This is the case for offline sales without
 * a salesman.
 */
export function readSalesman(salesman: unknown): OlderSale['salesman'] {
  const id = isFields(salesman) ? numberOf(salesman.id) : undefined;
  return isFields(salesman) && id !== undefined ? { id, name: textOf(salesman.name) ?? '' } : undefined;
}

function readLine(line: Fields): LegacySaleProduct {
  return {
    sku: textIn(line, 'sku'),
    name: textOf(line.name) ?? '',
    quantity: amountIn(line, 'quantity'),
    price: amountIn(line, 'price'),
    discountPercentage: amountIn(line, 'discountPercentage', 0),
    promotionId: numberOf(line.promotionId),
    promotion: readPromotion(line.promotion),
    promotionQuantity: amountIn(line, 'promotionQuantity', 0),
    extras: recordsIn(line.extras ?? [], 'extras').map((extra) => ({
      id: amountIn(extra, 'id'),
      price: amountIn(extra, 'price'),
      quantity: amountIn(extra, 'quantity'),
    })),
    serials: textsIn(line.serials),
    batches: recordsIn(line.batches ?? [], 'batches').map(readBatch),
    ecards: textsIn(line.ecards),
    childrens: recordsIn(line.childrens ?? [], 'childrens').map((child): SoldChild => ({
      sku: textIn(child, 'sku'),
      batches: recordsIn(child.batches ?? [], 'batches').map(readBatch),
      serials: textsIn(child.serials),
    })),
  };
}

function readBatch(batch: Fields): SoldBatch {
  return { trackNo: String(batch.trackNo), quantity: numberOf(batch.quantity) };
}

function readPromotion(promotion: unknown): RecordedPromotion | undefined {
  if (!isFields(promotion)) return undefined;
  const id = numberOf(promotion.id);
  if (id === undefined) return undefined;
  return {
    id,
    name: textOf(promotion.name),
    type: textOf(promotion.type),
    discountType: textOf(promotion.discountType),
    amount: amountIn(promotion, 'amount', 0),
  };
}

function readPayment(payment: Fields): SalePayment {
  const { PaymentMethod: method } = payment;
  if (!isFields(method)) refuse(400, 'A payment needs its PaymentMethod.');
  return {
    amount: amountIn(payment, 'amount'),
    PaymentMethod: { id: numberOf(method.id), name: textIn(method, 'name'), type: textOf(method.type) },
    paymentNumber: numberOf(payment.paymentNumber),
    displayPaymentNumber: textOf(payment.displayPaymentNumber),
  };
}

/** Whether the customer pays money now. A payment of type "Post" only says that the customer will pay later. */
export function isMoney({ amount, PaymentMethod }: SalePayment): boolean {
  return amount !== 0 && PaymentMethod.type !== 'Post';
}

function recordsIn(value: unknown, name: string): Fields[] {
  const records = listOf(value).filter(isFields);
  return Array.isArray(value) && records.length === value.length
    ? records
    : refuse(400, `${name} must be an array of objects.`);
}

function textsIn(value: unknown): string[] {
  return listOf(value).map(String);
}

function textIn(fields: Fields, name: string): string {
  return textOf(fields[name]) ?? refuse(400, `${name} must be a string.`);
}

function amountIn(fields: Fields, name: string, missing?: number): number {
  const value = fields[name];
  if ((value === undefined || value === null || value === '') && missing !== undefined) return missing;
  return numberOf(value) ?? refuse(400, `${name} must be a number.`);
}
