import { round, sum } from '../amounts';
import { isFields, type Fields } from '../http/fields';
import { refuse } from '../http/request';
import type { StoredInvoice, StoredPayment } from '../sales/invoice-book';
import { nextReturnNumbers } from '../sales/receipt-facts';
import { shiftPayments } from '../sales/shift-payments';
import { takeFromStock } from '../sales/take-from-stock';
import type { BackEnd, Merchant, Register, User } from '../state';
import { terminalFacts } from '../terminals/card-terminals';
import { checkReturn } from './check-return';
import { isAgainstDebt, readNewerReturn, readOlderReturn, type ReturnRequest } from './read-return';
import type { Family, RefundAmount } from './refund-of';
import { returnLine, taxesOf, unitsBack } from './return-lines';
import { shiftFor } from './shift-for';

interface Counter {
  readonly backEnd: BackEnd;
  readonly merchant: Merchant;
  readonly user: User;
  readonly register: Register;
  /** Where the goods are put back. */
  readonly locationId: number;
  readonly at: Date;
}

/** Checks a return and stores it, once: nothing waits between looking its id up and entering it. */
export function acceptReturn(counter: Counter, family: Family, body: Fields): StoredInvoice {
  const { merchant, register } = counter;
  const request = (family === 'older' ? readOlderReturn : readNewerReturn)(merchant, body);
  const known = merchant.invoices.findByReference(request.reference);
  if (known?.type === 'POSReturn') return known;
  if (known) refuse(400, 'This id belongs to a sale.');

  // Money that a card terminal has paid back can't be refused any more.
  const isPaidBack = request.payments.some(({ method }) => method.type === 'SoftPos');
  if (register.status !== 'Opened' && !isPaidBack) refuse(400, 'register is not opened');
  const refund = checkReturn(request, merchant.invoices.returnsOf(request.sale), family);
  return enterReturn(counter, family, request, refund);
}

/** A return's effects: its invoice, less debt, the goods back in stock, and less money in the register. */
function enterReturn(
  { backEnd, merchant, user, register, locationId, at }: Counter,
  family: Family,
  request: ReturnRequest,
  refund: RefundAmount,
): StoredInvoice {
  const { sale, goods, payments, groupIds } = request;
  const numbers = nextReturnNumbers(merchant, register, payments.length, at);
  const shift = shiftFor(merchant, register);
  const lines = goods.map((item) => returnLine(sale, item, family));
  const total = -round(sum(payments.map(({ amount }) => amount)));
  const tax = -round(refund.tax);
  const stored = merchant.invoices.add({
    type: 'POSReturn',
    saleId: sale.id,
    reference: request.reference,
    number: numbers.number,
    orderNumber: undefined,
    completedAt: at,
    isOfflineFirst: false,
    registerId: register.id,
    shiftId: shift?.id ?? null,
    locationId,
    userId: user.id,
    salesman: sale.salesman,
    customer: sale.customer,
    taxation: sale.taxation,
    sellType: sale.sellType,
    discount: sale.discount,
    promotionGroups: sale.promotionGroups.filter(
      (group) => isFields(group) && groupIds.includes(Number(group.id)),
    ),
    lines,
    totals: {
      subtotal: round(sum(lines.map(({ subtotalExclusive }) => subtotalExclusive))),
      promotions: round(sum(lines.map(({ promotionAmount }) => promotionAmount))),
      discounts: round(sum(lines.map(({ discount = 0, extrasDiscount }) => discount + extrasDiscount))),
      withoutTax: round(total - tax),
      tax,
      total,
    },
    taxes: taxesOf(lines),
    payments: payments.map(({ method, amount }, position) => ({
      number: numbers.paymentNumbers[position] ?? '',
      method,
      amount: -amount,
      openAfter: 0,
      paidAt: at,
      settledByReturns: 0,
      ...terminalFacts(merchant, user.id, method),
    })),
    change: 0,
    notes: request.notes,
    supplyDate: request.supplyDate,
    receiptSettings: sale.receiptSettings,
  });
  const settled = sum(payments.filter(isAgainstDebt).map(({ amount }) => amount));
  if (settled > 0) settleDebt(sale, settled, stored);
  putBack(backEnd, merchant, unitsBack(lines), [locationId, sale.locationId]);
  shift?.entries.push({
    kind: 'return',
    withoutTax: -stored.totals.withoutTax,
    tax: -stored.totals.tax,
    discount: -stored.totals.discounts,
    payments: shiftPayments(stored.payments),
    unpaid: settled,
  });
  return stored;
}

/** Goods that the first place doesn't carry go back to where they came from. */
function putBack(
  backEnd: BackEnd,
  merchant: Merchant,
  lines: ReturnType<typeof unitsBack>,
  locationIds: readonly number[],
): void {
  for (const line of lines) {
    const stock = merchant.catalogue.variant(line.productVariantId)?.stock ?? [];
    const carried = locationIds.find((id) => stock.some(({ locationId }) => locationId === id));
    if (carried !== undefined) takeFromStock(backEnd, merchant, [line], carried);
  }
}

/** The settled amount needs a payment to stand at; a sale wholly on credit has none yet. */
function settleDebt(
  { payments }: StoredInvoice,
  amount: number,
  { payments: refunds, completedAt }: StoredInvoice,
) {
  const [first] = payments;
  if (first) {
    first.settledByReturns = round(first.settledByReturns + amount);
    return;
  }
  const entry: StoredPayment = {
    number: refunds[0]?.number ?? '',
    method: { name: 'DebitCard', type: 'DebitCard' },
    amount: 0,
    openAfter: 0,
    paidAt: completedAt,
    settledByReturns: amount,
  };
  payments.push(entry);
}
