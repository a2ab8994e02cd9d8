import { round } from '../amounts';
import { isFields, listOf, numberOf, textOf, type Fields } from '../http/fields';
import { refuse } from '../http/request';
import { amountOwed, type StoredPayment } from '../sales/invoice-book';
import { registerOf } from '../sales/named-records';
import { nextPaymentNumber } from '../sales/receipt-facts';
import { shiftPayments } from '../sales/shift-payments';
import type { Merchant, PaymentMethod, User } from '../state';
import { terminalFacts } from '../terminals/card-terminals';
import { shiftFor } from './shift-for';

/**
 * Stores a customer's payment for sales on credit. If the app repeats the request, returns the payments that were
 * stored the first time.
 */
export function collectDebt(
  merchant: Merchant,
  user: User,
  body: Fields,
  at = new Date(),
): readonly StoredPayment[] {
  const reference = textOf(body.transactionReferenceId) || refuse(400, 'transactionReferenceId is missing.');
  const known = merchant.invoices.paymentsWith(reference);
  if (known.length > 0) return known;

  const register = registerOf(merchant, numberOf(body.registerId) ?? 0);
  const method = methodOf(merchant, body.paymentMethod);
  if (register.status !== 'Opened' && method.type !== 'SoftPos') refuse(400, 'register is not opened');
  const debts = listOf(body.invoicesDetails ?? body.invoices)
    .filter(isFields)
    .map(({ id, amount }) => debtOf(merchant, numberOf(id), numberOf(amount)));
  if (new Set(debts.map(({ invoice }) => invoice)).size !== debts.length || debts.length === 0) {
    refuse(400, 'List at least one invoice, and each invoice only once.');
  }

  const collected = debts.map(({ invoice, amount }): StoredPayment => {
    const payment = {
      number: nextPaymentNumber(merchant, register, at),
      method,
      amount,
      owedAfter: round(amountOwed(invoice) - amount),
      paidAt: at,
      settledByReturns: 0,
      reference,
      ...terminalFacts(merchant, user.id, method),
    };
    invoice.payments.push(payment);
    return payment;
  });
  shiftFor(merchant, register)?.entries.push({ kind: 'collected debit', payments: shiftPayments(collected) });
  return collected;
}

function methodOf({ paymentMethods }: Merchant, given: unknown): PaymentMethod {
  const id = isFields(given) ? numberOf(given.id) : undefined;
  return paymentMethods.find((method) => method.id === id) ?? refuse(400, 'Unknown payment method.');
}

/**
 * Finds an invoice and checks that the customer still owes at least `amount` for it. The check uses the back end's own
 * data, because the data in the app may be outdated.
 */
function debtOf({ invoices }: Merchant, id = 0, amount = 0) {
  const invoice = invoices.get(id) ?? refuse(400, 'Unknown invoice.');
  if (amount <= 0) refuse(400, 'The amount must be above 0.');
  if (round(amount - amountOwed(invoice)) > 0) refuse(409, 'The customer owes less than this amount.');
  return { invoice, amount: round(amount) };
}
