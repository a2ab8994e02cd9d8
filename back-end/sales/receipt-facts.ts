import { invoiceService } from '../../src/calc/pos-core/numbering/invoice-service';
import { isFields, listOf, numberOf, textOf, type Fields } from '../http/fields';
import { refuse } from '../http/request';
import type { Merchant, Register } from '../state';

/** What stands on a receipt beside the goods. */
export interface ReceiptFacts {
  /** Made without the back end. */
  readonly isFromDevice: boolean;
  readonly number: string;
  readonly paymentNumbers: readonly string[];
  readonly orderNumber?: number;
  readonly completedAt: Date;
  /** JSON text of the template's settings. */
  readonly settings: string;
}

/** The next numbers, in the merchant's own day. */
export function nextReceipt(merchant: Merchant, register: Register, paymentCount: number): ReceiptFacts {
  const { invoices, company, templates } = merchant;
  const { counters } = invoices;
  const completedAt = new Date();
  const origin = {
    completionDate: completedAt,
    registerId: register.id,
    stockLocationId: register.locationId,
    timezone: company.timezone,
  };
  const settings = templates.find(({ typeId }) => typeId === 1)?.settings ?? {};
  return {
    isFromDevice: false,
    number: invoiceService.getInvoiceNumber({ ...origin, invoiceNumber: ++counters.sale }),
    paymentNumbers: Array.from({ length: paymentCount }, () =>
      invoiceService.getPaymentNumber({ ...origin, paymentNumber: ++counters.payment }),
    ),
    ...(settings.orderNumberEnabled === true && { orderNumber: nextOrderNumber(merchant, settings) }),
    completedAt,
    settings: JSON.stringify(settings),
  };
}

/** Kitchens call out small numbers: they begin again after a while. */
function nextOrderNumber({ invoices, settings }: Merchant, template: Fields): number {
  const count = numberOf(settings.get('pos.inv.maxOrders')) || 100;
  return (numberOf(template.orderNumberStart) ?? 1) + (invoices.counters.order++ % count);
}

/** A receipt that a device printed by itself: its numbers stay, and are never given out again. */
export function printedReceipt({ invoices }: Merchant, body: Fields): ReceiptFacts {
  const number = textOf(body.displayInvoiceNumber) || refuse(400, 'displayInvoiceNumber is missing.');
  const completedAt = new Date(textOf(body.completeDate) ?? NaN);
  if (Number.isNaN(completedAt.getTime())) refuse(400, 'completeDate must be a time.');
  const payments = listOf(body.payments).filter(isFields);
  invoices.reserve('sale', counterOf(number));
  // All payments of such a sale share one number, but each counts.
  const firstPayment = numberOf(payments[0]?.paymentNumber);
  if (firstPayment !== undefined) invoices.reserve('payment', firstPayment + payments.length - 1);
  return {
    isFromDevice: true,
    number,
    paymentNumbers: payments.map((payment) => textOf(payment.displayPaymentNumber) ?? ''),
    orderNumber: numberOf(body.orderNumber),
    completedAt,
    settings: JSON.stringify(body.settings ?? {}),
  };
}

/** S720240305-3-7-12 counts as 12. */
function counterOf(number: string): number {
  return numberOf(number.slice(number.lastIndexOf('-') + 1)) ?? 0;
}
