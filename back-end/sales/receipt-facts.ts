import { invoiceService } from '../../src/calc/pos-core/numbering/invoice-service';
import { isFields, listOf, numberOf, textOf, type Fields } from '../http/fields';
import { refuse } from '../http/request';
import type { Merchant, Register } from '../state';
import type { ReceiptFacts } from './invoice-book';

/**
 * Assigns the next invoice, payment and order numbers to a sale. The invoice and payment numbers contain the date of
 * the sale in the shop's time zone.
 */
export function nextReceipt(
  merchant: Merchant,
  register: Register,
  paymentCount: number,
  completedAt: Date,
): ReceiptFacts {
  const { invoices, templates } = merchant;
  const { counters } = invoices;
  const origin = originOf(merchant, register, completedAt);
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

/**
 * Assigns the next numbers to a return and its refunds. Returns are counted separately from sales, but refunds use the
 * same counter as payments.
 */
export function nextReturnNumbers(merchant: Merchant, register: Register, paymentCount: number, at: Date) {
  const { counters } = merchant.invoices;
  const origin = { ...originOf(merchant, register, at), isReturn: true };
  return {
    number: invoiceService.getInvoiceNumber({ ...origin, invoiceNumber: ++counters.return }),
    paymentNumbers: Array.from({ length: paymentCount }, () =>
      invoiceService.getPaymentNumber({ ...origin, paymentNumber: ++counters.payment }),
    ),
  };
}

/** Returns the next payment number, for a customer's payment towards an earlier sale on credit. */
export function nextPaymentNumber(merchant: Merchant, register: Register, at: Date): string {
  const paymentNumber = ++merchant.invoices.counters.payment;
  return invoiceService.getPaymentNumber({ ...originOf(merchant, register, at), paymentNumber });
}

function originOf({ company }: Merchant, { id, locationId }: Register, completionDate: Date) {
  return { completionDate, registerId: id, stockLocationId: locationId, timezone: company.timezone };
}

/**
 * Returns the next order number. Kitchen staff call out the order numbers, so the numbers must be short. Therefore, the
 * numbering restarts after `pos.inv.maxOrders` orders.
 */
function nextOrderNumber({ invoices, settings }: Merchant, template: Fields): number {
  const count = numberOf(settings.get('pos.inv.maxOrders')) || 100;
  return (numberOf(template.orderNumberStart) ?? 1) + (invoices.counters.order++ % count);
}

/**
 * Reads the invoice number and the payment numbers of an offline sale from a request to the older API. The device has
 * already printed these numbers on the receipt, so the function reserves them: no other sale gets them.
 */
export function olderPrintedReceipt(merchant: Merchant, body: Fields): ReceiptFacts {
  const payments = listOf(body.payments).filter(isFields);
  // All payments of an offline sale have the same `paymentNumber`, but use up one number each: after three payments
  // with the number 7, the next payment gets the number 10. So reserve as many numbers as there are payments.
  const firstPayment = numberOf(payments[0]?.paymentNumber);
  return reserved(merchant, payments.length, firstPayment, {
    isFromDevice: true,
    number: textOf(body.displayInvoiceNumber) || refuse(400, 'displayInvoiceNumber is missing.'),
    paymentNumbers: payments.map((payment) => textOf(payment.displayPaymentNumber) ?? ''),
    orderNumber: numberOf(body.orderNumber),
    completedAt: timeIn(body, 'completeDate'),
    settings: JSON.stringify(body.settings ?? {}),
  });
}

export function newerPrintedReceipt(merchant: Merchant, body: Fields): ReceiptFacts {
  const offline = isFields(body.offlineData) ? body.offlineData : {};
  const paymentNumbers = listOf(body.payments).map((payment) =>
    isFields(payment) ? (textOf(payment.paymentNumber) ?? '') : '',
  );
  const firstPayment = paymentNumbers[0] ? counterOf(paymentNumbers[0]) : undefined;
  return reserved(merchant, paymentNumbers.length, firstPayment, {
    isFromDevice: true,
    number: textOf(offline.invoiceNumber) || refuse(400, 'offlineData.invoiceNumber is missing.'),
    paymentNumbers,
    orderNumber: numberOf(offline.orderNumber),
    completedAt: timeIn(body, 'completionDate'),
    settings: JSON.stringify(body.templateSettings ?? {}),
  });
}

function reserved(
  { invoices }: Merchant,
  paymentCount: number,
  firstPayment: number | undefined,
  receipt: ReceiptFacts,
): ReceiptFacts {
  invoices.reserve('sale', counterOf(receipt.number));
  if (firstPayment !== undefined) invoices.reserve('payment', firstPayment + paymentCount - 1);
  return receipt;
}

/**
 * Gives an offline sale a new invoice number if another sale already has the number that is printed on the receipt.
 * This happens when two devices are used offline with the same register.
 */
export function storedReceipt(merchant: Merchant, register: Register, printed: ReceiptFacts): ReceiptFacts {
  const { invoices } = merchant;
  if (!invoices.findByNumber(printed.number)) return printed;
  const origin = originOf(merchant, register, printed.completedAt);
  const number = invoiceService.getInvoiceNumber({ ...origin, invoiceNumber: ++invoices.counters.sale });
  return { ...printed, number, printedNumber: printed.number };
}

function timeIn(body: Fields, name: string): Date {
  const time = new Date(textOf(body[name]) ?? NaN);
  return Number.isNaN(time.getTime()) ? refuse(400, `${name} must be a time.`) : time;
}

/** Returns the counter at the end of an invoice or payment number, such as 12 for "S720240305-3-7-12". */
export function counterOf(number: string): number {
  return numberOf(number.slice(number.lastIndexOf('-') + 1)) ?? 0;
}
