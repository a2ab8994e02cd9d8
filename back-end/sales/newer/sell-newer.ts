import { createPosInvoice } from '../../../src/calc/service-common/pos-invoice/create-pos-invoice';
import type { VariantToInvoice } from '../../../src/calc/service-common/pos-invoice/invoice-row';
import type { PosInvoice } from '../../../src/calc/service-common/pos-invoice/pos-invoice';
import { posInvoiceService } from '../../../src/calc/service-common/pos-invoice/pos-invoice-service';
import { posInvoiceValidationService } from '../../../src/calc/service-common/pos-invoice/pos-invoice-validation-service';
import { round, sum } from '../../amounts';
import type { Fields } from '../../http/fields';
import { refuse } from '../../http/request';
import type { BackEnd, Merchant, Register, User } from '../../state';
import { enterSale, type SaleTerms } from '../enter-sale';
import type { SoldTo, StoredInvoice } from '../invoice-book';
import { customerOf, locationOf, registerOf } from '../named-records';
import { newerPrintedReceipt, nextReceipt, storedReceipt } from '../receipt-facts';
import { soldProducts } from '../sold-products';
import { findShortage } from '../take-from-stock';
import { rowsOfCart } from './cart-rows';
import { snapshotOf } from './newer-snapshot';
import { readNewerSale, type NewerSale } from './read-newer-sale';

/**
 * Checks and stores a sale. If the request is repeated, returns the stored sale. Don't use `await` between looking for
 * a stored sale and storing the new one. Otherwise, two simultaneous requests could store the same sale twice.
 */
export function sellNewer(
  backEnd: BackEnd,
  merchant: Merchant,
  user: User,
  body: Fields,
  at = new Date(),
): StoredInvoice {
  const sale = readNewerSale(body);
  const known = merchant.invoices.findByReference(sale.cart.id);
  if (known) return withSnapshot(merchant, known, sale);

  const register = registerOf(merchant, sale.registerId);
  if (register.status !== 'Opened') refuse(400, 'register is not opened');
  const customer = customerOf(merchant, sale.customerId);
  if (sale.customerId !== undefined && !customer) refuse(400, 'customer not found');
  const rows = rowsOf(merchant, register, sale);
  checkProducts(merchant, register, rows);
  checkPayment(sale);

  const next = nextReceipt(merchant, register, sale.payments.length, at);
  const receipt = { ...next, settings: JSON.stringify(sale.templateSettings) };
  const shift = merchant.shifts.find(({ id }) => id === register.shiftId);
  const facts = { register, shift, customer, receipt, userId: user.id };
  return enter(backEnd, merchant, sale, rows, facts);
}

/** Stores a sale that a device made offline. The customer has already paid, so stock and payments aren't checked. */
export function storeNewer(backEnd: BackEnd, merchant: Merchant, user: User, body: Fields): StoredInvoice {
  const sale = readNewerSale(body);
  const printed = newerPrintedReceipt(merchant, body);
  const known = merchant.invoices.findByReference(sale.cart.id);
  if (known) {
    // An earlier request already stored this sale, but the device never received the response. So the device printed a
    // receipt with its own invoice and payment numbers. Store these numbers, so that the invoice matches the receipt.
    merchant.invoices.adoptPrintedNumbers(known, printed);
    known.snapshot = undefined;
    return withSnapshot(merchant, known, sale);
  }

  const register = registerOf(merchant, sale.registerId);
  const shift = merchant.shifts.find(({ id }) => id === sale.shiftId);
  const unknown = sale.customerId === undefined ? undefined : { id: sale.customerId };
  return enter(backEnd, merchant, sale, rowsOf(merchant, register, sale), {
    register,
    shift,
    customer: customerOf(merchant, sale.customerId) ?? unknown,
    receipt: storedReceipt(merchant, register, printed),
    userId: shift?.userId ?? user.id,
  });
}

type SaleFacts = Omit<Parameters<typeof enterSale>[2], 'sale' | 'invoice'>;

function enter(
  backEnd: BackEnd,
  merchant: Merchant,
  newer: NewerSale,
  rows: readonly VariantToInvoice[],
  facts: SaleFacts,
): StoredInvoice {
  const sale = termsOf(merchant, newer);
  const invoice = assemble(merchant, facts.register, newer, sale, facts.customer, rows);
  return withSnapshot(merchant, enterSale(backEnd, merchant, { ...facts, sale, invoice }), newer);
}

function rowsOf(merchant: Merchant, { locationId }: Register, { cart }: NewerSale): VariantToInvoice[] {
  const skus = cart.lineItems.map(({ sku }) => sku);
  const products = soldProducts(merchant, skus, locationId);
  return posInvoiceService.addCostsToVariantToInvoices(
    rowsOfCart(merchant, cart, products),
    products,
    merchant.prices,
  );
}

function checkProducts(
  merchant: Merchant,
  { locationId }: Register,
  rows: readonly VariantToInvoice[],
): void {
  for (const row of rows) {
    posInvoiceValidationService.validateTrackedVariant(row);
    if (row.productType === 'ecard' && !hasFreeCodes(merchant, row)) refuseQuantity(row);
  }
  if (merchant.settings.get('sell.on.quantity.lt.zero') !== '0') return;
  const missing = findShortage(merchant, rows, locationId);
  if (missing) refuseQuantity(missing);
}

/**
 * Checks that each gift card in the sale has a code, and that the code hasn't been sold yet. Another cashier may have
 * sold the same code a moment earlier.
 */
function hasFreeCodes({ catalogue }: Merchant, row: VariantToInvoice): boolean {
  const free = catalogue.variant(row.productVariantId)?.eCards.filter(({ isSold }) => !isSold) ?? [];
  const codes = row.VariantToInvoiceEcards.map(({ code }) => code);
  return codes.length === row.quantity && codes.every((code) => free.some((card) => card.code === code));
}

function refuseQuantity({ name, sku }: { readonly name: string; readonly sku: string }): never {
  refuse(409, `product '${name}' with sku: '${sku}' doesn't have enough quantity.`);
}

/** Refuses a sale that isn't fully paid, unless the cashier has selected a customer, who then owes the rest. */
function checkPayment({ cart, payments, customerId }: NewerSale): void {
  const open = cart.amountSummary.total - sum(payments.map(({ amount }) => amount));
  if (customerId === undefined && round(open) > 0.01) refuse(400, 'you require to pay the invoice total.');
}

function termsOf({ prices }: Merchant, { cart, ...sale }: NewerSale): SaleTerms {
  return {
    transactionReferenceId: cart.id,
    taxation: prices.sellTaxation,
    sellType: cart.priceMode,
    payments: sale.payments,
    restForCustomer: 0,
    generalDiscountType: 'percentage',
    generalDiscountAmount: cart.discount.rate * 100,
    promotionGroups: cart.promotionGroups,
    salesman: sale.salesman,
    supplyDate: sale.paymentDueDate,
    notes: sale.notes,
  };
}

/**
 * Creates the invoice. The totals are those of the cart, rounded to two decimals, so that they are the same as the
 * amounts that the app showed.
 */
function assemble(
  merchant: Merchant,
  register: Register,
  { cart, registerId }: NewerSale,
  sale: SaleTerms,
  customer: SoldTo | undefined,
  rows: readonly VariantToInvoice[],
): PosInvoice {
  const { total, totalTax } = cart.amountSummary;
  const request = { ...sale, registerId, products: [] };
  const location = locationOf(merchant, register);
  return {
    ...createPosInvoice(request, customer, location, register, rows, merchant.company),
    totalTax: round(totalTax),
    totalTaxInclusive: round(total),
  };
}

/**
 * Adds the receipt to an invoice, unless the invoice already has one. A repeated request therefore gets the same
 * receipt as the first request.
 */
function withSnapshot(merchant: Merchant, invoice: StoredInvoice, sale: NewerSale): StoredInvoice {
  invoice.snapshot ??= snapshotOf(merchant, invoice, sale);
  return invoice;
}
