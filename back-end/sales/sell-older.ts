import { BadRequestException } from '../../src/calc/service-common/errors/base-error';
import { createPosInvoice } from '../../src/calc/service-common/pos-invoice/create-pos-invoice';
import type { VariantToInvoice } from '../../src/calc/service-common/pos-invoice/invoice-row';
import type { PosInvoice } from '../../src/calc/service-common/pos-invoice/pos-invoice';
import { posInvoiceService } from '../../src/calc/service-common/pos-invoice/pos-invoice-service';
import { posInvoiceValidationService } from '../../src/calc/service-common/pos-invoice/pos-invoice-validation-service';
import type { ProductVariant } from '../../src/calc/service-common/product/product-variant';
import { isFields, listOf, type Fields } from '../http/fields';
import type { BackEnd, Merchant, Register, User } from '../state';
import { enterSale } from './enter-sale';
import type { SoldTo, StoredInvoice } from './invoice-book';
import { customerOf, locationOf, registerOf } from './named-records';
import { readOlderSale, type OlderSale } from './read-older-sale';
import { nextReceipt, olderPrintedReceipt, storedReceipt } from './receipt-facts';
import { soldProducts } from './sold-products';

/**
 * Checks and stores a sale. If the request is repeated, returns the stored sale. Don't use `await` between looking for
 * a stored sale and storing the new one. Otherwise, two simultaneous requests could store the same sale twice.
 */
export function sellOlder(
  backEnd: BackEnd,
  merchant: Merchant,
  user: User,
  registerId: number,
  body: Fields,
  at = new Date(),
): StoredInvoice {
  const sale = readOlderSale(body);
  const known = merchant.invoices.findByReference(sale.transactionReferenceId);
  if (known) return known;

  const register = registerOf(merchant, registerId);
  const variants = productsOf(merchant, register, sale);
  const customer = customerOf(merchant, sale.customerId);
  const { schemaName, prices } = merchant;
  const named = backEnd.state.users.find(({ id }) => id === sale.userId);
  const location = { isActive: true };
  // Check first that all products exist, because the prices of unknown products can't be calculated.
  posInvoiceValidationService.validatePosInvoice(
    register,
    sale,
    variants,
    location,
    named,
    customer,
    schemaName,
  );
  const invoice = assemble(merchant, register, sale, customer, pricedRows(merchant, sale, variants));
  posInvoiceValidationService.validateSalePosInvoice(
    register,
    sale,
    variants,
    location,
    [...merchant.settings].map(([settingName, settingValue]) => ({ settingName, settingValue })),
    named,
    customer,
    invoice,
    schemaName,
    posInvoiceService.getAllUsedVariants(
      variants,
      invoice.VariantToInvoices.map(withOfferedExtras(variants)),
    ),
    prices,
  );

  const receipt = nextReceipt(merchant, register, sale.payments.length, at);
  const shift = merchant.shifts.find(({ id }) => id === register.shiftId);
  return enterSale(backEnd, merchant, { sale, register, shift, customer, invoice, receipt, userId: user.id });
}

/** Stores a sale that a device made offline. The customer has already paid, so stock and payments aren't checked. */
export function storeOlder(backEnd: BackEnd, merchant: Merchant, user: User, body: Fields): StoredInvoice {
  const sale = readOlderSale(body);
  const printed = olderPrintedReceipt(merchant, body);
  const known = merchant.invoices.findByReference(sale.transactionReferenceId);
  if (known) {
    // An earlier request already stored this sale, but the device never received the response. So the device printed a
    // receipt with its own invoice and payment numbers. Store these numbers, so that the invoice matches the receipt.
    merchant.invoices.adoptPrintedNumbers(known, printed);
    return known;
  }

  const register = registerOf(merchant, sale.registerId);
  const receipt = storedReceipt(merchant, register, printed);
  const shift = merchant.shifts.find(({ id }) => id === sale.shiftId);
  const customer =
    customerOf(merchant, sale.customerId) ?? (sale.customerId ? { id: sale.customerId } : undefined);
  const rows = rowsOfDevice(merchant, register, sale, body);
  const invoice = assemble(merchant, register, sale, customer, rows);
  const userId = shift?.userId ?? user.id;
  return enterSale(backEnd, merchant, { sale, register, shift, customer, invoice, receipt, userId });
}

function productsOf(merchant: Merchant, { locationId }: Register, { products }: OlderSale): ProductVariant[] {
  return soldProducts(
    merchant,
    products.map(({ sku }) => sku),
    locationId,
  );
}

function pricedRows(
  { taxes, weighedProducts, prices }: Merchant,
  sale: OlderSale,
  variants: readonly ProductVariant[],
): VariantToInvoice[] {
  const rows = posInvoiceService.mapVariantToInvoicesForSellPos(
    sale.products,
    variants,
    taxes,
    sale.taxation,
    weighedProducts.unit,
    sale.generalDiscountAmount,
    sale.generalDiscountType,
  );
  return posInvoiceService.addCostsToVariantToInvoices(rows, variants, prices);
}

/**
 * Calculates the lines of an offline sale. If a product, a batch or a gift card code in the sale has been deleted since
 * the sale was made, returns the lines as the device calculated them.
 */
function rowsOfDevice(
  merchant: Merchant,
  register: Register,
  sale: OlderSale,
  { variantToInvoices }: Fields,
): VariantToInvoice[] {
  try {
    return pricedRows(merchant, sale, productsOf(merchant, register, sale));
  } catch (error) {
    const rows = listOf(variantToInvoices).filter(isPrintedRow);
    if (!(error instanceof BadRequestException) || rows.length !== sale.products.length) throw error;
    return rows;
  }
}

/**
 * Checks a line that the device has calculated. The line can only be stored if all its amounts are numbers and all its
 * lists exist.
 */
function isPrintedRow(row: unknown): row is VariantToInvoice {
  const amounts = ['quantity', 'totalExclusive', 'totalInclusive', 'taxAmount', 'originalPriceEx'];
  const lists = ['VariantToInvoiceExtras', 'VariantToInvoiceTracks', 'VariantToInvoicePacks'];
  return (
    isFields(row) &&
    amounts.every((name) => Number.isFinite(row[name])) &&
    [...lists, 'VariantToInvoiceEcards', 'CompositeVariantToInvoiceParts'].every((name) =>
      Array.isArray(row[name]),
    )
  );
}

function assemble(
  merchant: Merchant,
  register: Register,
  sale: OlderSale,
  customer: SoldTo | undefined,
  rows: readonly VariantToInvoice[],
): PosInvoice {
  const location = locationOf(merchant, register);
  return createPosInvoice(sale, customer, location, register, rows, merchant.company);
}

/**
 * Returns a function that copies a sale line without the extras that aren't available for its product, such as a pizza
 * topping on a burger. `getAllUsedVariants` gets the copy, because it would stop at such an extra with an error that
 * contains only the ID of the extra. `validateSalePosInvoice` then checks the original line, and refuses the sale with
 * an error that names the product.
 */
function withOfferedExtras(variants: readonly ProductVariant[]) {
  return (row: VariantToInvoice): VariantToInvoice => {
    const offered = variants.find(({ sku }) => sku === row.sku)?.VariantExtraLocations ?? [];
    const isOffered = (id: number) => offered.some(({ extraId }) => extraId === id);
    return {
      ...row,
      VariantToInvoiceExtras: row.VariantToInvoiceExtras.filter(({ extraId }) => isOffered(extraId)),
    };
  };
}
