/*
 * Turns a sale request for the newer API into a sale that the device can complete offline. Total
 * and stock changes are ready at once, but whatever depends on the invoice, payment and order
 * numbers waits for `complete`. That call builds one invoice snapshot and puts it into both the
 * stored row and the answer.
 */
import { PaymentTypeConstant } from '../../calc/pos-core/enums/invoice-enums';
import { invoiceService } from '../../calc/pos-core/numbering/invoice-service';
import { offlineStockService } from '../../calc/pos-core/offline-stock/offline-stock-service';
import { invoiceSnapshotService } from '../../calc/pos-core/snapshot/invoice-snapshot-service';
import { PrecisionMath, sumOf } from '../../core/money/precision-math';
import { stockChangesOf } from '../../offline/sales/lower-stock';
import type { SaleRequest } from '../request/sale-request';
import type { DeviceSale } from './device-sale';

type NewerSaleRequest = Extract<SaleRequest, { family: 'newer' }>;

export function prepareNewerSale({ body, receipt, registerId, total }: NewerSaleRequest): DeviceSale {
  const { cart, payments, stockLocationId, templateSettings } = body;
  const { options, timezone } = receipt;
  const sold = offlineStockService.getQuantityUpdatesForStockLocation(cart.lineItems, stockLocationId);
  return {
    queue: 'sales',
    registerId,
    total,
    paymentCount: payments.length,
    settings: templateSettings,
    stock: stockChangesOf(sold),
    complete: ({ invoice, lastPayment, order }) => {
      // Taken once, so that the invoice number, the payment numbers and the stored row share the
      // same moment.
      const completionDate = new Date();
      const origin = { isOffline: true, completionDate, registerId, stockLocationId, timezone };
      const invoiceNumber = invoiceService.getInvoiceNumber({ ...origin, invoiceNumber: invoice });
      // Payments count on from the last number: after 40, two payments get 41 and 42. The
      // receipt's and the row's payments both pass through here, so equal positions get equal
      // numbers.
      const withNumber = <Payment>(payment: Payment, position: number) => ({
        ...payment,
        paymentNumber: invoiceService.getPaymentNumber({
          ...origin,
          paymentNumber: lastPayment + position + 1,
        }),
      });
      // Only the snapshot gets the open debt as a payment. The row below keeps the payments that
      // were really made.
      const snapshot = invoiceSnapshotService.createInvoiceSnapshot(
        { ...body, payments: withDebt(payments, total) },
        { ...options, invoiceNumber, orderNumber: order, payments: options.payments.map(withNumber) },
      );
      return {
        key: cart.id,
        row: {
          ...body,
          completionDate: completionDate.toISOString(),
          payments: payments.map(withNumber),
          offlineData: { invoiceNumber, offlineFirst: false, orderNumber: order },
          snapshot,
        },
        answer: { number: invoiceNumber, invoice: snapshot },
      };
    },
  };
}

/**
 * Returns the payments for the receipt. If the customer hasn't paid the whole total, the rest is added as a payment of
 * the type `Debit`, so that the receipt shows it as owed.
 */
function withDebt(payments: NewerSaleRequest['body']['payments'], total: number) {
  const paid = sumOf(payments.map(({ amount }) => amount));
  // With plain floating-point numbers, 0.7 + 0.1 is slightly less than 0.8, and a fully paid sale
  // would show a tiny debt.
  const open = PrecisionMath.subtract(total, paid);
  return [
    ...payments.map(({ amount }) => ({ type: PaymentTypeConstant.Credit, amount })),
    ...(open > 0 ? [{ type: PaymentTypeConstant.Debit, amount: open }] : []),
  ];
}
