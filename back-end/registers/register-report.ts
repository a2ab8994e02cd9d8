import { round, sum } from '../amounts';
import { localTimeText } from '../calendar';
import type { Merchant, Register, Shift, ShiftEntry, ShiftPayment, User } from '../state';

/**
 * Returns the report that the app prints when a register is closed. The app prints all amounts unchanged, so this
 * function rounds them.
 */
export function registerReport(
  merchant: Merchant,
  register: Register,
  shift: Shift,
  user: User,
  counted: ReadonlyMap<number, number>,
) {
  const { timezone, companyName } = merchant.company;
  const sales = shift.entries.filter((entry) => entry.kind === 'sale');
  const returns = shift.entries.filter((entry) => entry.kind === 'return');
  const discounted = sales.filter((sale) => sale.discount > 0);
  const moved = (kind: ShiftEntry['kind']) =>
    round(sum(shift.entries.map((entry) => (entry.kind === kind && 'amount' in entry ? entry.amount : 0))));

  return {
    companyName,
    location: { name: merchant.locations.find(({ id }) => id === register.locationId)?.name },
    register: {
      name: register.name,
      openedAt: localTimeText(shift.openedAt, timezone),
      closedAt: localTimeText(shift.closedAt ?? new Date(), timezone),
    },
    user: { name: user.name },
    totalSales: { quantity: sales.length, amount: round(sum(sales.map((sale) => sale.withoutTax))) },
    totalReturns: { quantity: returns.length, amount: round(sum(returns.map((back) => back.withoutTax))) },
    totalDiscounts: {
      quantity: discounted.length,
      amount: round(sum(discounted.map((sale) => sale.discount))),
    },
    totalTax: round(sum(sales.map((sale) => sale.tax)) - sum(returns.map((back) => back.tax))),
    numberOfTransactions: sales.length + returns.length,
    openingBalance: round(shift.openingAmount),
    adds: moved('addition'),
    withdraws: moved('withdrawal'),
    postPayments: round(sum(sales.map((sale) => sale.unpaid))),
    paymentMethods: register.paymentMethods.map(({ id, name, type }) => ({
      id,
      name,
      expected: round(
        (type === 'Cash' ? shift.openingAmount : 0) + sum(shift.entries.map((e) => effectOn(id, e))),
      ),
      // Leave out the counted amount for `SoftPos`, which means card payments on a phone. The cashier doesn't have to
      // count these payments, because the back end already knows what each phone has charged.
      ...(type !== 'SoftPos' && { counted: round(counted.get(id) ?? 0) }),
    })),
    ...terminalTotals(register, shift),
  };
}

/**
 * Returns how much money an entry, such as a sale or a return, adds to the total of a payment method. The result is
 * negative if money was paid out.
 */
export function effectOn(paymentMethodId: number, entry: ShiftEntry): number {
  if ('payments' in entry) {
    const paid = entry.payments.filter((payment) => payment.paymentMethodId === paymentMethodId);
    const total = sum(paid.map((payment) => payment.amount));
    return entry.kind === 'return' ? -total : total;
  }
  if (entry.paymentMethodId !== paymentMethodId) return 0;
  return entry.kind === 'addition' ? entry.amount : -entry.amount;
}

/**
 * Returns how much money each card terminal has charged during a shift, minus refunds. If no terminal was used, the
 * result is an empty object.
 */
function terminalTotals(register: Register, shift: Shift) {
  const method = register.paymentMethods.find(({ type }) => type === 'SoftPos');
  const totals: Record<string, number> = {};
  const add = ({ terminalId, amount }: ShiftPayment, sign: 1 | -1) => {
    if (terminalId) totals[terminalId] = round((totals[terminalId] ?? 0) + sign * amount);
  };
  for (const entry of shift.entries) {
    if ('payments' in entry)
      for (const payment of entry.payments) add(payment, entry.kind === 'return' ? -1 : 1);
  }
  if (!method || Object.keys(totals).length === 0) return {};
  return { nearpayPayments: { paymentMethodId: method.id, terminals: totals } };
}
