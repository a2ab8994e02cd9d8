import { ReceiptTypeConstant } from '../../calc/shared-types/invoice-snapshot-types';
import {
  DiscountType,
  InvoiceType,
  PrintLayoutType,
  TaxationType,
  TrackType,
} from '../../core/app-constants';
import { roundAmount } from '../../core/money/money-helpers';
import { PrecisionMath } from '../../core/money/precision-math';
import { roundTotals } from '../../core/money/round-totals';
import type { MerchantRecord } from '../../core/session/merchant-record';
import type { TemplateSettings } from '../../core/settings/print-template';
import type { Tax } from '../../core/settings/tax-service';
import { parseJson } from '../../core/storage/parse-json';
import type { Register } from '../../registers/register-types';
import { addressLine } from './address-line';
import { getInvoiceTemplateSettings } from './invoice-template-settings';
import type { LegacyInvoiceLine, LegacyPayableInvoice, LegacyPosInvoice } from './legacy-pos-invoice';
import { paidUnitPrice } from './paid-unit-price';
import { receiptFields } from './receipt-fields';
import {
  type ReceiptCustomer,
  receiptLanguage,
  type ReceiptLine,
  type ReceiptPayment,
  type ReceiptSummary,
  type SaleReceipt,
} from './sale-receipt';
import { type ChargedTax, taxRows } from './tax-rows';

const { add, multiply, divide, subtract } = PrecisionMath;

/** Creates the receipt for a sale or a return. `invoice` has the format of the back end's older API. */
export function receiptOfInvoice(invoice: LegacyPosInvoice, merchant: MerchantRecord): SaleReceipt {
  const settings = withFixedSwitches(getInvoiceTemplateSettings(invoice));
  const language = receiptLanguage(settings);
  const isReturn = invoice.type === InvoiceType.POS_RETURN;
  const register = parseJson<Partial<Register>>(invoice.registerJson ?? null);
  const shop = register?.StockLocation;
  const ownAddress = merchant.locations?.find(({ isDefault }) => isDefault) ?? merchant.companyAddress;
  return {
    language,
    type: receiptType(isReturn, settings.sellOnB2B),
    invoiceType: isReturn ? 'returnInvoice' : 'sellInvoice',
    invoiceNumber: String(invoice.displayInvoiceNumber ?? invoice.invoiceNumber),
    saleInvoiceNumber: invoice.saleInvoiceId ? invoice.saleInvoiceNumber : undefined,
    orderNumber: invoice.orderNumber ?? undefined,
    completedAt: new Date(invoice.completeDate ?? invoice.createdAt),
    dateOfSupply: invoice.supplyDate ? new Date(invoice.supplyDate) : undefined,
    username: invoice.userName ?? '',
    note: isReturn ? '' : (invoice.notes ?? ''),
    merchant: {
      name: merchant.companyName,
      address: addressLine(ownAddress, language),
      vatNumber: merchant.vatNumber ?? '',
      commercialNumber: merchant.commercialRegisterNumber ?? '',
      logoUrl: merchant.logoUrl ?? '',
    },
    merchantLocation: {
      name: invoice.stockLocationName ?? shop?.name ?? '',
      registerName: register?.name ?? '',
      address: addressLine(shop, language),
      salesman: invoice.salesmanUsername ?? '',
    },
    customer: customerOf(invoice, language),
    // Keep only those custom fields of the sale that the merchant wants on receipts. The back end has already filtered
    // the custom fields of the customer and the products, but not those of the sale.
    customFields: receiptFields(
      invoice.CustomFieldsData?.filter(({ customFieldJSON }) => customFieldJSON.addToReceiptOption === true),
    ),
    lineItems: invoice.VariantToInvoices.map((line) => lineOf(line, invoice)),
    summary: summaryOf(invoice),
    payments: paymentsOf(invoice.PayableInvoice, invoice.payments),
    templateSetting: settings,
  };
}

/**
 * Switches on the parts that a receipt must always show, such as the date of supply on A4 paper. The settings that were
 * stored with the sale can't hide these parts.
 */
function withFixedSwitches(settings: TemplateSettings): TemplateSettings {
  return settings.printLayout === PrintLayoutType.A4
    ? { ...settings, dateOfSupply: true }
    : { ...settings, displaySectionC: true, qrCode: true, customerName: true, salesmanInvoice: true };
}

function receiptType(isReturn: boolean, sellOnB2B: boolean | undefined): ReceiptTypeConstant {
  if (isReturn) return ReceiptTypeConstant.CreditNote;
  return sellOnB2B ? ReceiptTypeConstant.TaxableInvoice : ReceiptTypeConstant.SimpleTaxableInvoice;
}

function customerOf(invoice: LegacyPosInvoice, language: string): ReceiptCustomer | undefined {
  const { Customer: customer, customerId, customerName, customerVatNumber } = invoice;
  if (!customer && !customerId && !customerName) return undefined;
  return {
    name: customerName ?? customer?.name ?? '--',
    phoneNumber: customer?.mobileNumber ?? '',
    vatNumber: customerVatNumber ?? customer?.vatNumber ?? '',
    commercialNumber: customer?.commercialRegisterNumber ?? '',
    nationalId: String(customer?.nationalId ?? ''),
    address: addressLine(customer, language),
    customField: receiptFields(customer?.CustomFieldsData),
  };
}

/**
 * Returns whether there is a discount on the whole sale. If so, the lines of the receipt show the prices before this
 * discount.
 */
function hasGeneralDiscount({ discountType, discountAmount }: LegacyPayableInvoice): boolean {
  return Boolean(discountType) && Number(discountAmount) > 0;
}

function lineOf(line: LegacyInvoiceLine, { type, PayableInvoice }: LegacyPosInvoice): ReceiptLine {
  const { costExclusive, totalExclusive, discount = 0, taxAmount = 0, promotionQuantity = 0 } = line;
  const tax = taxOf(line);
  const isGeneral = hasGeneralDiscount(PayableInvoice);
  const quantity = add(line.quantity, type === InvoiceType.POS_RETURN ? promotionQuantity : 0);
  const priceBefore = isCalculatedByBackEnd(line)
    ? costExclusive
    : add(costExclusive, line.quantity ? divide(discount, line.quantity) : 0);
  const priceAfter = paidUnitPrice({
    before: priceBefore,
    after: line.costDiscountedTaxExclusive ?? costExclusive,
    quantity,
    takenOff: add(discount, line.promotionAmount),
  });
  // Subtract only the promotion from the unit price, because the receipt shows the discount on the whole sale in its
  // totals. Don't use `priceAfter`: the promotion and the discount have both been subtracted from it.
  const priceAfterPromotion =
    isCalculatedByBackEnd(line) && priceAfter !== priceBefore
      ? subtract(priceBefore, Math.abs(divide(line.promotionAmount, quantity)))
      : priceBefore;
  const totals = lineTotals(line, quantity, isGeneral);
  const tracks = (line.VariantToInvoiceTracks ?? [])
    .filter(({ quantity }) => quantity !== 0)
    .map(({ trackType, trackNo, quantity }, index) => ({ trackType, trackNo, quantity, sno: index + 1 }));
  return {
    id: line.productVariantId,
    name: line.name,
    sku: line.sku,
    quantity,
    unit: line.WeightedVariantToInvoice?.unit,
    price: priceBefore,
    priceAfterPromoOrDiscount: isGeneral ? priceAfterPromotion : priceAfter,
    discountAmount: isGeneral ? 0 : discount,
    promotion: line.promotionName
      ? { name: line.promotionName, amount: line.promotionAmount ?? 0 }
      : undefined,
    taxAmount: subtract(totals.total, totals.totalTaxExc),
    taxRate: tax?.rate ?? (totalExclusive ? roundAmount((taxAmount / totalExclusive) * 100) : 0),
    ...totals,
    extras: (line.VariantToInvoiceExtras ?? []).filter(({ quantity }) => quantity !== 0),
    eCards: line.VariantToInvoiceEcards ?? [],
    packs: line.VariantToInvoicePacks ?? [],
    composites: (line.CompositeVariantToInvoiceParts ?? []).map(({ name, rate }) => ({
      name,
      quantity: multiply(rate, quantity),
    })),
    serials: tracks.filter(({ trackType }) => trackType === TrackType.SERIAL),
    batches: tracks.filter(({ trackType }) => trackType === TrackType.BATCH),
    customFields: receiptFields(line.CustomFieldsData),
  };
}

/**
 * Returns whether the amounts of this line are in the back end's format: the totals include the extras, and
 * `costExclusive` is the unit price before the discount.
 *
 * Lines without the field `extrasDiscount`, such as those in very old invoices, have a different format: the totals
 * don't include the extras, and `costExclusive` is the unit price after the discount.
 */
function isCalculatedByBackEnd({ extrasDiscount }: LegacyInvoiceLine): boolean {
  return extrasDiscount !== undefined;
}

function lineTotals(
  line: LegacyInvoiceLine,
  quantity: number,
  isGeneral: boolean,
): Pick<ReceiptLine, 'totalTaxExc' | 'total'> {
  const { totalExclusive, totalInclusive, discount = 0, promotionAmount } = line;
  const rate = taxOf(line)?.rate ?? 0;
  const withTax = (amount: number) => multiply(amount, 1 + rate / 100);
  // All amounts of a return should be negative, but some invoices store discounts and extras without a minus sign.
  const signed = (amount: number) => (quantity < 0 ? -1 : 1) * Math.abs(amount);
  const extras = (line.VariantToInvoiceExtras ?? []).reduce(
    (sum, extra) => add(sum, multiply(extra.price, extra.quantity)),
    0,
  );
  if (isCalculatedByBackEnd(line) && (isGeneral || quantity > 0)) {
    // Calculate the totals from the unit price. The totals in `line` have been rounded in a different way than the
    // totals in the cart and on the first receipt, and can differ from them by 0.01.
    const full = add(multiply(line.costExclusive, quantity), signed(extras));
    const takenOff = add(signed(promotionAmount ?? 0), isGeneral ? 0 : discount);
    const left = subtract(full, takenOff);
    return { totalTaxExc: roundAmount(left), total: roundAmount(withTax(left)) };
  }
  const missing = isCalculatedByBackEnd(line)
    ? 0
    : signed(add(Math.abs(extras), isGeneral ? Math.abs(discount) : 0));
  return {
    totalTaxExc: roundAmount(add(totalExclusive, missing)),
    total: roundAmount(add(totalInclusive, withTax(missing))),
  };
}

function taxOf({ taxJson = null }: LegacyInvoiceLine): Tax | null {
  return parseJson<Tax>(taxJson);
}

function summaryOf(invoice: LegacyPosInvoice): ReceiptSummary {
  const { VariantToInvoices: lines, PayableInvoice: payable, totalTaxInclusive, version } = invoice;
  const sumOf = (field: 'discount' | 'promotionAmount') =>
    roundAmount(lines.reduce((sum, line) => add(sum, line[field]), 0));
  const isCurrent = version === 2;
  const promotions = (isCurrent && invoice.totalPromotionsAmount) || sumOf('promotionAmount');
  const discount = (isCurrent && invoice.totalDiscountExclusive) || sumOf('discount');
  const isPromised =
    invoice.type === InvoiceType.POS_SALE &&
    payable.discountType === DiscountType.FIXED &&
    payable.taxation === TaxationType.INCLUSIVE;
  const rows = roundTotals({
    subtotal:
      (isCurrent && invoice.subtotalExclusive) ||
      add(invoice.subTotalTaxExclusive, add(promotions, discount)),
    promotions,
    discount,
    tax: invoice.totalTax ?? 0,
    total: totalTaxInclusive,
  });
  return {
    subtotal: rows.subtotal,
    promotions: rows.promotions,
    otherDiscounts: rows.discount,
    saved: isPromised ? Math.max(0, payable.discountAmount ?? 0) : 0,
    taxes: taxRows(invoice.taxCategories ?? taxesOf(lines), rows.tax),
    totalTax: rows.tax,
    total: rows.total,
    totalDebitAmount: debtOf(invoice),
  };
}

/** Returns the sum of each tax over all lines. This is needed for invoices that don't contain a list of their taxes. */
function taxesOf(lines: readonly LegacyInvoiceLine[]): ChargedTax[] {
  const taxes = new Map<number, ChargedTax>();
  for (const line of lines) {
    const tax = taxOf(line);
    if (!tax) continue;
    const totalAmount = add(taxes.get(tax.id)?.totalAmount, line.taxAmount);
    taxes.set(tax.id, { ...tax, totalAmount });
  }
  return [...taxes.values()];
}

function debtOf({ type, totalTaxInclusive, PayableInvoice, payments = [] }: LegacyPosInvoice): number {
  if (type === InvoiceType.POS_RETURN) return 0;
  const paid = payments.reduce((sum, { amount }) => add(sum, amount), 0);
  const open = PayableInvoice.debitAmount ?? subtract(totalTaxInclusive, PayableInvoice.paidAmount ?? paid);
  return Math.max(0, roundAmount(open));
}

/**
 * Returns the payments of an invoice. Some invoices contain the same payments in two lists, so this function uses only
 * one of the lists.
 */
function paymentsOf(
  { payableInvoices = [] }: LegacyPayableInvoice,
  payments: LegacyPosInvoice['payments'] = [],
): ReceiptPayment[] {
  if (payableInvoices.length === 0) {
    return payments.map(({ amount, PaymentMethod, displayPaymentNumber = '' }) => ({
      methodName: PaymentMethod.name,
      paymentAmount: amount,
      paymentNumber: displayPaymentNumber,
    }));
  }
  return payableInvoices.map(({ userName, Payment: payment }) => ({
    methodName: payment.paymentMethod,
    paymentAmount: payment.paidAmount,
    paymentNumber: String(payment.invoiceNumber ?? ''),
    ...(payment.invoiceId &&
      payment.createdAt && { paidAt: new Date(payment.createdAt), username: userName ?? '' }),
  }));
}
