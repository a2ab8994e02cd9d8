/*
 * Checks how much of a refund `maxRefund` lets go to one payment method, depending on the device
 * and on what earlier returns already paid back. The same payments are built in the older and the
 * newer invoice format, and each table row runs against both, so the two formats must give equal
 * limits.
 */
import { expect, it } from 'vitest';
import { PaymentMethodType } from '../../../core/app-constants';
import type { SoldInvoice } from '../refund/sold-invoice';
import { maxRefund } from './max-refund';

/**
 * Mada and Visa share a type and differ only by name, so rows using them show that the name
 * matters too.
 */
const methods = {
  cash: { name: 'Cash', type: PaymentMethodType.CASH },
  mada: { name: 'Mada', type: PaymentMethodType.CARD },
  visa: { name: 'Visa', type: PaymentMethodType.CARD },
  phone: { name: 'Velmo Pay', type: PaymentMethodType.SOFTPOS },
};
type Method = keyof typeof methods;
type Payments = readonly (readonly [Method, number])[];

const paid: Payments = [
  ['cash', 10],
  ['mada', 40],
  ['phone', 20.1],
  // After the sale, the customer still owed 5 SAR. This debt was paid later by card, on a phone that works as a card
  // terminal.
  ['phone', 5],
];
const wentBack: Payments = [
  ['mada', 15],
  ['phone', 0.2],
];

/**
 * Amounts are strings here, so adding them without conversion would join text.
 */
const newerInvoice = (payments: Payments) => ({
  invoicePayments: payments.map(([method, amount]) => ({
    paymentMethodType: methods[method].type,
    paymentMethodName: methods[method].name,
    amount: String(amount),
  })),
});
/**
 * Older returns carry negative amounts, hence `sign`; newer ones stay positive.
 */
const olderInvoice = (payments: Payments, sign = 1) => ({
  PayableInvoice: {
    payableInvoices: payments.map(([method, amount]) => ({
      Payment: { paymentMethod: methods[method].name, paidAmount: sign * amount },
    })),
  },
});

// These sales contain only payments, because `maxRefund` reads nothing else.
const sales = {
  older: { sale: olderInvoice(paid), returns: [olderInvoice(wentBack, -1)] },
  newer: { sellInvoice: newerInvoice(paid), returnInvoices: [newerInvoice(wentBack)] },
} as unknown as Record<'older' | 'newer', SoldInvoice>;

const phone = { canBeTerminal: true, isPaymentDevice: false };
const paymentDevice = { canBeTerminal: false, isPaymentDevice: true };
const iPhone = { canBeTerminal: false, isPaymentDevice: false };

// For the phone method, 20.1 + 5 - 0.2 leaves 24.9; for Mada, 40 - 15 leaves 25. `Infinity` means
// no limit, even for Visa, which this sale never used.
it.each<{ at: typeof phone; method: Method; known?: readonly number[]; most: number }>([
  { at: phone, method: 'phone', most: 24.9 },
  { at: phone, method: 'phone', known: [1500, 300], most: 18 },
  { at: phone, method: 'phone', known: [9900], most: 24.9 },
  { at: phone, method: 'mada', most: Infinity },
  { at: paymentDevice, method: 'phone', most: 0 },
  { at: paymentDevice, method: 'mada', most: 25 },
  { at: paymentDevice, method: 'visa', most: Infinity },
  { at: paymentDevice, method: 'cash', most: Infinity },
  { at: iPhone, method: 'phone', most: 0 },
])('refunds at most $most SAR with $method (device $at, payments $known)', ({ at, method, known, most }) => {
  // `refundable` is in hundredths: 1500 + 300 gives 18 SAR, while 9900 exceeds what is left, so
  // 24.9 still applies.
  const purchases = (known ?? []).map((refundable) => ({ reference: String(refundable), refundable }));
  // `toBe` compares exactly, so a floating-point remainder such as 24.900000000000002 would fail.
  for (const sold of Object.values(sales)) expect(maxRefund(methods[method], sold, purchases, at)).toBe(most);
});
