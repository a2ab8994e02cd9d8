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
import { returnLine, taxesOf, linesForStock } from './return-lines';
import { shiftFor } from './shift-for';

interface ReturnContext {
  readonly backEnd: BackEnd;
  readonly merchant: Merchant;
  readonly user: User;
  readonly register: Register;
  /** The ID of the location where the customer returns the products. */
  readonly locationId: number;
  readonly at: Date;
}

/**
 * Checks and stores a return. If the app repeats a request, the result is the return that was stored the first time.
 * Don't use `await` between looking for a stored return and storing the new one. Otherwise, two simultaneous requests
 * could store the same return twice.
 */
export function acceptReturn(context: ReturnContext, family: Family, body: Fields): StoredInvoice {
  const { merchant, register } = context;
  const request = (family === 'older' ? readOlderReturn : readNewerReturn)(merchant, body);
  const known = merchant.invoices.findByReference(request.reference);
  if (known?.type === 'POSReturn') return known;
  if (known) refuse(400, 'This ID already belongs to a sale.');

  // If the card terminal has already refunded the customer, the return must be stored even if the register is closed.
  // Otherwise, the refund would be missing from the merchant's data.
  const isPaidBack = request.payments.some(({ method }) => method.type === 'SoftPos');
  if (register.status !== 'Opened' && !isPaidBack) refuse(400, 'register is not opened');
  const refund = checkReturn(request, merchant.invoices.returnsOf(request.sale), family);
  return enterReturn(context, family, request, refund);
}

/**
 * Stores a return and applies its effects: the stock increases, the customer's debt decreases, and the refund is
 * recorded in the register's shift.
 */
function enterReturn(
  { backEnd, merchant, user, register, locationId, at }: ReturnContext,
  family: Family,
  request: ReturnRequest,
  refund: RefundAmount,
): StoredInvoice {
  const { sale, products, payments, groupIds } = request;
  const numbers = nextReturnNumbers(merchant, register, payments.length, at);
  const shift = shiftFor(merchant, register);
  const lines = products.map((item) => returnLine(sale, item, family));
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
      owedAfter: 0,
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
  returnToStock(backEnd, merchant, linesForStock(lines), [locationId, sale.locationId]);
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

/**
 * Adds returned products to the stock. Some locations don't sell every product, so each product goes to the first
 * location in `locationIds` that sells it.
 */
function returnToStock(
  backEnd: BackEnd,
  merchant: Merchant,
  lines: ReturnType<typeof linesForStock>,
  locationIds: readonly number[],
): void {
  for (const line of lines) {
    const stock = merchant.catalogue.variant(line.productVariantId)?.stock ?? [];
    const carried = locationIds.find((id) => stock.some(({ locationId }) => locationId === id));
    if (carried !== undefined) takeFromStock(backEnd, merchant, [line], carried);
  }
}

/**
 * Records that a return has lowered the customer's debt for a sale. The amount is stored in `settledByReturns` of the
 * first payment. If the sale has no payments, a payment of 0 is added for this purpose.
 */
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
    owedAfter: 0,
    paidAt: completedAt,
    settledByReturns: amount,
  };
  payments.push(entry);
}
