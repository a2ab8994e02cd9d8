/*
 * Checks the prefix, local date, offline part and counter in the numbers of invoices and payments.
 * Each case spreads its changes over one shared sale.
 */
import { describe, expect, it } from 'vitest';
import { invoiceService } from './invoice-service';

/**
 * A time that falls on 5 March in UTC but on 6 March in Riyadh. The tests use it to check that invoice numbers contain
 * the local date.
 */
const LATE_EVENING = new Date('2024-03-05T22:30:00Z');
const sale = {
  completionDate: LATE_EVENING,
  timezone: 'Asia/Riyadh',
  stockLocationId: 12,
  registerId: 3,
  invoiceNumber: 16,
  paymentNumber: 41,
};

describe('InvoiceService', () => {
  // `new Date(2024, 0, 9)` is a local time, so the last two rows pass in whatever time zone the
  // tests run. Both a missing and an unknown time zone fall back to the date of the device.
  it.each([
    [{}, 'S20240306-16', 'PayS20240306-41'],
    [{ isReturn: true }, 'R20240306-16', 'PayR20240306-41'],
    [{ timezone: 'America/New_York' }, 'S20240305-16', 'PayS20240305-41'],
    [{ completionDate: new Date(2024, 0, 9), timezone: null }, 'S20240109-16', 'PayS20240109-41'],
    [{ completionDate: new Date(2024, 0, 9), timezone: 'Asia/Atlantis' }, 'S20240109-16', 'PayS20240109-41'],
  ])(
    'creates the invoice number and the payment number of an online sale: %o',
    (change, invoice, payment) => {
      expect(invoiceService.getInvoiceNumber({ ...sale, ...change })).toBe(invoice);
      expect(invoiceService.getPaymentNumber({ ...sale, ...change })).toBe(payment);
    },
  );

  it('two offline devices create different invoice numbers, even if their counters are the same', () => {
    const offline = { ...sale, isOffline: true };

    const numbers = new Set(Array.from({ length: 20 }, () => invoiceService.getInvoiceNumber(offline)));
    // The random part has at most 6 hexadecimal digits and may repeat, so the test doesn't demand
    // 20 different numbers.
    expect(numbers.size).toBeGreaterThan(15);
    for (const number of numbers) expect(number).toMatch(/^S20240306-[0-9A-F]{1,6}-16$/);

    // Payment numbers have no random part, so they can be compared exactly. A missing register
    // becomes 0.
    expect(invoiceService.getPaymentNumber(offline)).toBe('PayS20240306-12-3-41');
    expect(invoiceService.getPaymentNumber({ ...offline, registerId: null })).toBe('PayS20240306-12-0-41');
  });
});
