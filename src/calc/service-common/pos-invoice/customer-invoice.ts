import { TaxTypeConstant } from '../../shared-types/tax-type-constant';
import { BadRequestException } from '../errors/base-error';
import type { Tax } from '../product/product-variant';
import type { Customer } from './create-pos-invoice';
import { receiptFields } from './custom-field-data';
import type { RecordedRow, VariantToInvoice } from './invoice-row';
import type { PosInvoice, RecordedInvoice } from './pos-invoice';
import { posInvoiceCalculationService as money, promotedQuantity } from './pos-invoice-calculation-service';

/*
 * This file creates the customer's copy of an invoice, which is also kept for the tax authority. The copy shows the
 * promotion, the discount and the tax of each line, and the total of each tax.
 */

export interface CustomerInvoiceOptions {
  readonly shiftId?: number | null;
  readonly transactionType?: string;
  readonly version?: number;
  /**
   * Whether the customer pays by holding a card against the phone that runs the app. The invoice stays "Pending" until
   * the card has been charged.
   */
  readonly isPayingUsingSoftPos?: boolean;
  readonly invoiceNumber?: number | string;
  readonly invoiceId?: number;
  readonly referenceId?: string;
  readonly customer?: Customer | null;
  readonly userName?: string;
  readonly companyVatNumber?: string;
  readonly customerVatNumber?: string;
  readonly isOffline?: boolean;
}

export type TaxCategory = Tax & {
  readonly totalAmount: number;
  readonly taxableAmount: number;
};

export type CustomerRow = Omit<RecordedRow, 'originalPriceEx' | 'originalPriceInc'> & {
  readonly promotionName?: string;
  /** The promotion discount on the whole line, without tax. */
  readonly promotionAmount: number;
  readonly extrasDiscount: number;
  /** The price of the whole line with its extras, but without tax. Promotion and discounts aren't subtracted. */
  readonly subtotalExclusive: number;
  /** The selling price of one unit after promotion and discount. Despite the name, this isn't a cost. */
  readonly costDiscountedTaxExclusive: number;
  readonly costWithExtrasExclusiveDiscounted: number;
  readonly unitPriceDiscountedTaxExclusive: number;
  readonly unitPriceDiscountedTaxInclusive: number;
  /**
   * The total amount that the promotion and the discount take off the price of one unit. Despite its name, this is not
   * a price.
   */
  readonly unitPromotionPriceDiscountedTaxExclusive: number;
  readonly unitPromotionPriceDiscountedTaxInclusive: number;
  readonly discountedExtrasTotalPerVariantExc: number;
  readonly discountedExtrasTotalPerVariantInc: number;
};

export type MappedCustomerInvoice = Omit<
  PosInvoice,
  'VariantToInvoices' | 'version' | 'invoiceNumber' | 'type'
> &
  Pick<
    CustomerInvoiceOptions,
    | 'shiftId'
    | 'transactionType'
    | 'invoiceNumber'
    | 'invoiceId'
    | 'referenceId'
    | 'userName'
    | 'companyVatNumber'
    | 'customerVatNumber'
  > & {
    readonly type: 'POSSale' | 'POSReturn';
    readonly version: number;
    readonly VariantToInvoices: readonly CustomerRow[];
    readonly subtotalExclusive: number;
    readonly totalDiscountExclusive: number;
    readonly totalPromotionsAmount: number;
    readonly taxCategories: readonly TaxCategory[];
    readonly customerInvoiceStatus: 'Pending' | 'Completed';
    readonly isOffline: boolean;
    readonly Customer?: Customer;
    readonly saleInvoiceId?: number;
    readonly zatcaStatus: string;
    /*
     * Three fields for the tax authority. This library doesn't calculate them, so set them before you call
     * `createCustomerInvoice`.
     */
    readonly sequenceNo?: number;
    readonly invoiceXML?: string;
    readonly invoiceHash?: string;
  };

export function createMappedCustomerInvoice(
  invoice: RecordedInvoice,
  options: CustomerInvoiceOptions,
): MappedCustomerInvoice {
  const { PayableInvoice } = invoice;
  const discountRate = invoiceDiscountRate(invoice);
  const lines = invoice.VariantToInvoices.map((row) => toCustomerLine(row, discountRate));
  const [discounts, promotions] = [total(lines, 'discount'), total(lines, 'promotion')];
  const subtotalExclusive = decimalTotal(lines, 'subtotal');
  const totalTax = decimalTotal(lines, 'tax');
  const { customer } = options;
  return {
    ...invoice,
    PayableInvoice: { ...PayableInvoice, discountAmount: PayableInvoice.discountAmount ?? 0 },
    totalTaxInclusive: toFixedPoint(subtotalExclusive + totalTax - discounts - promotions),
    VariantToInvoices: lines.map(({ row }) => row),
    totalDiscountExclusive: toFixedPoint(discounts),
    totalPromotionsAmount: toFixedPoint(promotions),
    subtotalExclusive,
    taxCategories: taxCategories(lines),
    totalTax: money.roundTo2Decimals(totalTax),
    zatcaStatus: 'NotSubmitted',
    shiftId: options.shiftId,
    transactionType: options.transactionType,
    invoiceNumber: options.invoiceNumber,
    invoiceId: options.invoiceId,
    referenceId: options.referenceId,
    userName: options.userName,
    companyVatNumber: options.companyVatNumber,
    customerVatNumber: options.customerVatNumber,
    version: options.version ?? 2,
    customerInvoiceStatus: options.isPayingUsingSoftPos ? 'Pending' : 'Completed',
    type: 'POSSale',
    isOffline: Boolean(options.isOffline),
    ...(customer && {
      Customer: { ...customer, CustomFieldsData: receiptFields(customer.CustomFieldsData) },
    }),
  };
}

/**
 * Returns the invoice discount as a fraction, such as 0.1 for 10 %. Calculates the fraction from the amounts of the
 * invoice, because invoices that weren't created by this app may not contain the discount rate.
 */
function invoiceDiscountRate({
  PayableInvoice,
  totalTaxInclusive,
  VariantToInvoices,
}: RecordedInvoice): number {
  const { discountAmount = 0, discountType, taxation } = PayableInvoice;
  const before =
    taxation === TaxTypeConstant.Inclusive
      ? totalTaxInclusive + discountAmount
      : VariantToInvoices.reduce((sum, row) => sum + promotedSubtotal(row), 0);
  return money.calculateDiscountRateForProduct(before, 0, taxation, discountAmount, discountType);
}

function promotedSubtotal(row: RecordedRow): number {
  const { originalPriceEx = 0, quantity, promotionQuantity, priceAfterPromoOrDiscount } = row;
  const units =
    originalPriceEx * (quantity - promotionQuantity) + priceAfterPromoOrDiscount * promotionQuantity;
  return units + extrasTotal(row);
}

interface CustomerLine {
  readonly row: CustomerRow;
  readonly taxRecord: Tax | null;
  readonly subtotal: number;
  readonly promotion: number;
  readonly discount: number;
  readonly taxable: number;
  readonly tax: number;
}

function toCustomerLine(sold: RecordedRow, invoiceRate: number): CustomerLine {
  const { originalPriceEx: listPrice = 0, originalPriceInc = 0, ...row } = sold;
  const { quantity, discount: ownDiscount = 0 } = row;
  const taxRecord = JSON.parse(row.taxJson || 'null') as Tax | null;
  const withTax = (amount: number) => money.multiply(amount, 1 + (taxRecord?.rate ?? 0) / 100);
  // Prefer the line's own discount rate, which is exact. `invoiceRate` was calculated from rounded amounts.
  const unitRate = row.discountRate || invoiceRate;

  const extras = extrasTotal(row);
  const offExtras = invoiceRate > 0 ? extras * unitRate : 0;
  const extrasDiscount = money.roundTo2Decimals(offExtras);
  const subtotal = listPrice * quantity + extras;
  // The invoice line doesn't contain the amount that the promotion takes off, so calculate it. For example, if a
  // product with a list price of 100 and a discount of 10 was sold for 70, the promotion has taken off the other 20.
  const promotion = row.promotion
    ? Math.max(0, money.subtract(listPrice * quantity - ownDiscount, row.totalExclusive))
    : 0;
  const discount = ownDiscount + offExtras;
  const taxable = subtotal - promotion - discount;
  const total = withTax(taxable);
  const tax = money.subtract(total, taxable);

  const unitPrice = Math.max(0, listPrice - (promotion / promotedQuantity(row) + ownDiscount / quantity));
  const unitExtras = (extras - extrasDiscount) / quantity;
  return {
    taxRecord,
    subtotal,
    promotion,
    discount,
    taxable,
    tax,
    row: {
      ...row,
      ...(row.promotion && { promotionName: row.promotion.name }),
      promotionAmount: promotion,
      costExclusive: listPrice,
      costInclusive: originalPriceInc,
      extrasDiscount,
      costWithExtrasExclusiveDiscounted: money.add(unitExtras, unitPrice),
      costDiscountedTaxExclusive: unitPrice,
      subtotalExclusive: subtotal,
      totalExclusive: toFixedPoint(taxable),
      totalInclusive: toFixedPoint(total),
      taxAmount: toFixedPoint(tax),
      unitPriceDiscountedTaxExclusive: listPrice * (1 - unitRate),
      unitPriceDiscountedTaxInclusive: originalPriceInc * (1 - unitRate),
      unitPromotionPriceDiscountedTaxExclusive: listPrice - unitPrice,
      unitPromotionPriceDiscountedTaxInclusive: withTax(listPrice - unitPrice),
      discountedExtrasTotalPerVariantExc: unitExtras,
      discountedExtrasTotalPerVariantInc: withTax(unitExtras),
    },
  };
}

/** Adds up the taxes of all lines. The result has one entry for each tax, sorted by the ID of the tax. */
function taxCategories(lines: readonly CustomerLine[]): TaxCategory[] {
  const categories = new Map<number, TaxCategory>();
  for (const { taxRecord, tax, taxable } of lines) {
    if (!taxRecord) continue;
    const known = categories.get(taxRecord.id);
    categories.set(taxRecord.id, {
      ...taxRecord,
      totalAmount: money.add(known?.totalAmount, tax),
      taxableAmount: money.add(known?.taxableAmount, taxable),
    });
  }
  return [...categories.values()]
    .map((category) => ({ ...category, totalAmount: money.roundTo2Decimals(category.totalAmount) }))
    .sort((a, b) => a.id - b.id);
}

export interface CustomerInvoice {
  readonly invoiceNumber: number | string;
  readonly saleInvoiceId?: number;
  readonly isOffline: boolean;
  readonly invoiceId?: number;
  readonly customerId?: number;
  readonly version: number;
  readonly isReturnInvoice: boolean;
  readonly transactionType?: string;
  readonly sequenceNo?: number;
  readonly invoiceXML?: string;
  readonly invoiceHash?: string;
  readonly zatcaStatus: string;
  readonly registerId: number;
  readonly shiftId?: number | null;
  readonly referenceId?: string;
  readonly status: string;
  readonly invoice: MappedCustomerInvoice;
}

const noRelations = () => ({
  VariantToInvoiceEcards: [],
  VariantToInvoiceExtras: [],
  VariantToInvoicePacks: [],
  VariantToInvoiceTracks: [],
  CompositeVariantToInvoiceParts: [],
});

/**
 * Creates the record of an invoice for the tax authority. The record contains `invoice` as the customer received it. If
 * the lines of an older invoice lack a list, such as the list of extras, an empty list is added.
 */
export function createCustomerInvoice(invoice: MappedCustomerInvoice): CustomerInvoice {
  const { invoiceNumber } = invoice;
  if (!invoiceNumber) {
    throw new BadRequestException(
      'Invoice number not provided for PosInvoiceTypes.Customer PosInvoiceTypes.Invoice',
    );
  }
  for (const row of invoice.VariantToInvoices) Object.assign(row, { ...noRelations(), ...row });
  return {
    invoiceNumber,
    saleInvoiceId: invoice.saleInvoiceId,
    isOffline: invoice.isOffline,
    invoiceId: invoice.invoiceId,
    customerId: invoice.customerId,
    version: invoice.version,
    isReturnInvoice: invoice.type === 'POSReturn',
    transactionType: invoice.transactionType,
    sequenceNo: invoice.sequenceNo,
    invoiceXML: invoice.invoiceXML,
    invoiceHash: invoice.invoiceHash,
    zatcaStatus: invoice.zatcaStatus,
    registerId: invoice.registerId,
    shiftId: invoice.shiftId,
    referenceId: invoice.referenceId,
    status: invoice.customerInvoiceStatus,
    invoice,
  };
}

function extrasTotal({ VariantToInvoiceExtras }: Pick<VariantToInvoice, 'VariantToInvoiceExtras'>): number {
  return money.getExtrasTotalPrice(VariantToInvoiceExtras) ?? 0;
}

function total(lines: readonly CustomerLine[], field: 'discount' | 'promotion'): number {
  return lines.reduce((sum, line) => sum + line[field], 0);
}

function decimalTotal(lines: readonly CustomerLine[], field: 'subtotal' | 'tax'): number {
  return lines.reduce((sum, line) => money.add(sum, line[field]), 0);
}

/**
 * Rounds to two decimals in the same way as the back end, so that the customer's copy shows the same amounts. 1.005
 * becomes 1, because JavaScript stores it as a slightly smaller number. Don't use `roundTo2Decimals` here: it returns
 * 1.01.
 */
function toFixedPoint(x: number): number {
  return Number(x.toFixed(2));
}
