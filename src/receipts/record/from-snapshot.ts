import type {
  InvoiceSnapshot,
  InvoiceSnapshotLine,
} from '../../calc/pos-core/snapshot/invoice-snapshot-types';
import { PrintLayoutType, TaxationType } from '../../core/app-constants';
import { roundAmount } from '../../core/money/money-helpers';
import { PrecisionMath, sumOf } from '../../core/money/precision-math';
import { roundTotals } from '../../core/money/round-totals';
import type { TemplateSettings } from '../../core/settings/print-template';
import { addressLine } from './address-line';
import { paidUnitPrice } from './paid-unit-price';
import { receiptFields } from './receipt-fields';
import { receiptLanguage, type ReceiptLine, type SaleReceipt } from './sale-receipt';
import { roundTaxes } from './tax-rows';

const { multiply, subtract } = PrecisionMath;

/**
 * Creates a receipt from a sale or return. `snapshot` has the format of the newer API. `shelfPrices` says whether the
 * shop's prices include tax. If they do, the "you saved" amount on the receipt includes tax, too.
 */
export function receiptOfSnapshot(snapshot: InvoiceSnapshot, shelfPrices?: TaxationType): SaleReceipt {
  const { merchant, merchantLocation, customer, summary } = snapshot;
  // The type `InvoiceSnapshot` belongs to the library that calculates the amounts, and lists only the settings that
  // this library reads. At runtime, the object contains all settings of the receipt template.
  const settings = snapshot.templateSetting as TemplateSettings;
  const language = receiptLanguage(settings);
  const promotions = summary.discounts.Promotion;
  const rows = roundTotals({
    subtotal: summary.subtotal,
    promotions,
    // Calculate the discounts from the totals. `summary.discounts` is too low if the whole sale has a discount and some
    // units are free because of a promotion: it lacks the discount on the other units of the same product.
    discount: subtract(subtract(summary.subtotal, promotions), subtract(summary.total, summary.totalTax)),
    tax: summary.totalTax,
    total: summary.total,
  });
  return {
    language,
    type: snapshot.type,
    invoiceType: snapshot.type,
    invoiceNumber: snapshot.invoiceNumber,
    saleInvoiceNumber: snapshot.saleInvoiceNumber,
    orderNumber: snapshot.orderNumber,
    completedAt: new Date(snapshot.completedAt),
    dateOfSupply: snapshot.dateOfSupply ? new Date(snapshot.dateOfSupply) : undefined,
    username: snapshot.username,
    note: snapshot.note,
    merchant: {
      name: merchant.name,
      address: addressLine(merchant.address, language),
      vatNumber: merchant.vatNumber ?? '',
      commercialNumber: merchant.commercialNumber ?? '',
      logoUrl: merchant.logoUrl ?? '',
    },
    merchantLocation: {
      name: merchantLocation.name,
      registerName: merchantLocation.registerName,
      address: addressLine(merchantLocation.address, language),
      salesman: merchantLocation.salesman ?? '',
    },
    customer: customer && {
      name: customer.name ?? '',
      phoneNumber: customer.phoneNumber ?? '',
      vatNumber: customer.vatNumber ?? '',
      commercialNumber: customer.commercialNumber ?? '',
      nationalId: customer.nationalId ?? '',
      address: addressLine(customer.address, language),
      customField: receiptFields(customer.customField),
    },
    customFields: [],
    lineItems: snapshot.lineItems.map((line) => lineOf(line, settings)),
    summary: {
      subtotal: rows.subtotal,
      promotions: rows.promotions,
      otherDiscounts: rows.discount,
      saved: discountOnSale(snapshot, shelfPrices !== TaxationType.EXCLUSIVE),
      taxes: roundTaxes(
        summary.taxes.map(({ name = '', rate, amount }) => ({ name, rate: percent(rate), amount })),
        rows.tax,
      ),
      totalTax: rows.tax,
      total: rows.total,
      totalDebitAmount: summary.totalDebitAmount,
    },
    payments: snapshot.payments.map(({ id, formattedDate, username, ...payment }) => ({
      methodName: payment.methodName,
      paymentAmount: payment.paymentAmount,
      paymentNumber: payment.paymentNumber ?? '',
      ...(id && { paidAt: formattedDate, username }),
    })),
    templateSetting: withFixedSwitches(settings),
  };
}

/**
 * Returns the discount on the whole sale. The lines show the prices before this discount, so the discount is the
 * difference between the sum of the lines and the total.
 */
function discountOnSale({ lineItems, summary }: InvoiceSnapshot, withTax: boolean): number {
  const before = sumOf(lineItems.map(({ total, totalTaxExc }) => (withTax ? total : totalTaxExc)));
  return roundAmount(subtract(before, withTax ? summary.total : subtract(summary.total, summary.totalTax)));
}

/**
 * Overrides some settings of the receipt template, because sales from the newer API follow fixed rules: the discount on
 * each product is always printed, and on narrow paper, `lineItemTaxVisibilityType` decides whether the tax amount and
 * the tax rate appear.
 */
function withFixedSwitches(settings: TemplateSettings): TemplateSettings {
  const { printLayout, lineItemTaxVisibilityType: shown } = settings;
  if (printLayout === PrintLayoutType.A4) return { ...settings, discount: true };
  const tax = shown === 'AmountOnly' || shown === 'AmountAndRate';
  const taxPercentage = shown === 'RateOnly' || shown === 'AmountAndRate';
  return { ...settings, discount: true, tax, taxPercentage };
}

function lineOf(line: InvoiceSnapshotLine, { serialNumber }: TemplateSettings): ReceiptLine {
  // Old invoices don't say whether a line has serial numbers or batch numbers. Assume serial numbers if the receipt
  // template is set to print them.
  const trackType = line.trackType ?? (serialNumber ? 'serial' : 'batch');
  const total = roundAmount(line.total);
  const totalTaxExc = roundAmount(line.totalTaxExc);
  return {
    ...line,
    total,
    totalTaxExc,
    taxAmount: subtract(total, totalTaxExc),
    priceAfterPromoOrDiscount: paidUnitPrice({
      before: line.price,
      after: line.priceAfterPromoOrDiscount,
      quantity: line.quantity,
      takenOff: line.discountAmount,
    }),
    unit: line.weighted ? line.weighted.unit : undefined,
    taxRate: percent(line.taxRate),
    extras: line.extras
      .filter(({ quantity }) => quantity !== 0)
      .map((extra) => ({ ...extra, quantity: multiply(extra.quantity, line.quantity) })),
    // Leave out products without a name. If a composite product, such as a gift basket, contains a pack, the sale may
    // lack the names of the products in the pack.
    packs: line.packs.filter(({ name }) => name),
    serials: trackType === 'serial' ? line.serials : [],
    batches: trackType === 'batch' ? line.batches : [],
    customFields: receiptFields(line.customFields),
  };
}

function percent(rate: number): number {
  return multiply(rate, 100);
}
