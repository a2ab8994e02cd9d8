import { addNumberPadding } from '../../calc/pos-core/numbering/add-number-padding';
import { addCostsToVariantToInvoices } from '../../calc/service-common/pos-invoice/add-costs';
import { createPosInvoice } from '../../calc/service-common/pos-invoice/create-pos-invoice';
import { createMappedCustomerInvoice } from '../../calc/service-common/pos-invoice/customer-invoice';
import { mapVariantToInvoicesForSellPos } from '../../calc/service-common/pos-invoice/map-sale-lines';
import type { PosInvoice } from '../../calc/service-common/pos-invoice/pos-invoice';
import type { SalePayment } from '../../calc/service-common/pos-invoice/sale-request';
import { PosStockService } from '../../calc/service-common/stock/pos-stock-service';
import { roundAmount } from '../../core/money/money-helpers';
import { PrecisionMath } from '../../core/money/precision-math';
import { stockChangesOf } from '../../offline/sales/lower-stock';
import type { LegacyPosInvoice } from '../../receipts/record/legacy-pos-invoice';
import type { OlderReceiptFacts, SaleRequest } from '../request/sale-request';
import type { DeviceSale } from './device-sale';
import type { SoldVariant } from './sold-variant';

type OlderSaleRequest = Extract<SaleRequest, { family: 'older' }>;

export interface OlderDeviceSale extends DeviceSale {
  /** The invoice that the back end would have created if the sale had been made online. */
  readonly invoice: PosInvoice;
  readonly goods: readonly SoldVariant[];
}

/**
 * Calculates the amounts of an offline sale. The back end calculates them again after the upload, so this function has
 * to follow the same rules. If a product has been deleted since the sale, the back end can't do this, and stores the
 * invoice lines from this function instead.
 */
export function prepareOlderSale(
  { body, receipt, registerId }: OlderSaleRequest,
  goods: readonly SoldVariant[],
): OlderDeviceSale {
  const { register, customer, merchant, settings, taxes, weightUnit, priceConfiguration } = receipt;
  const { payments = [], taxation, generalDiscountAmount, generalDiscountType } = body;
  const location = register.StockLocation ?? { id: register.stockLocationId };
  // Copy the products, because `mapVariantToInvoicesForSellPos` may add promotions to them. The request itself must not
  // change, because each retry has to send exactly the same data.
  const products = body.products.map((product, sno) => ({ sno, ...product }));
  const lines = mapVariantToInvoicesForSellPos(
    products,
    goods,
    taxes,
    taxation,
    weightUnit,
    generalDiscountAmount ?? 0,
    generalDiscountType,
  );
  const variantToInvoices = addCostsToVariantToInvoices(lines, goods, priceConfiguration);
  const buyer = customer && { id: customer.id, name: customer.name ?? '' };
  const invoice = createPosInvoice(body, buyer, location, register, variantToInvoices, merchant, {
    settings,
  });
  const sold = PosStockService.getQuantityUpdatesForStockLocation(variantToInvoices, location.id);
  return {
    invoice,
    goods,
    queue: 'sell',
    registerId,
    total: invoice.totalTaxInclusive,
    paymentCount: payments.length,
    settings,
    stock: stockChangesOf(sold),
    complete: ({ invoice: counter, lastPayment, order }) => {
      const now = new Date();
      const origin = `${location.id}-${registerId}`;
      const printed: PrintedFacts = {
        displayInvoiceNumber: `S${registerId}${localDay(now)}-${origin}-${counter}`,
        completeDate: now.toISOString(),
        orderNumber: order,
        payments: numberPayments(payments, invoice.totalTaxInclusive, {
          paymentNumber: lastPayment + 1,
          displayPaymentNumber: `PayS${utcMonthAndDay(now)}-${origin}-${lastPayment + 1}`,
        }),
      };
      return {
        key: printed.displayInvoiceNumber,
        row: { ...body, products, ...printed, settings, variantToInvoices },
        answer: {
          number: printed.displayInvoiceNumber,
          status: 'Completed',
          invoice: toReceiptInvoice(invoice, receipt, printed),
        },
      };
    },
  };
}

interface PrintedFacts {
  readonly displayInvoiceNumber: string;
  readonly completeDate: string;
  readonly orderNumber?: number;
  readonly payments: readonly NumberedPayment[];
}

type NumberedPayment = SalePayment & {
  readonly paymentNumber: number;
  readonly displayPaymentNumber: string;
  /** The amount that is still unpaid after this payment. */
  readonly debitAmount: number;
};

/**
 * Returns a copy of each payment with two more details: the amount that is still unpaid after this payment, and the
 * payment number that the back end's older API expects. All payments of a sale have the same payment number.
 */
function numberPayments(
  payments: readonly SalePayment[],
  total: number,
  number: Pick<NumberedPayment, 'paymentNumber' | 'displayPaymentNumber'>,
): NumberedPayment[] {
  let open = total;
  return payments.map((payment) => {
    open = PrecisionMath.subtract(open, payment.amount);
    return { ...payment, ...number, debitAmount: open };
  });
}

/**
 * Converts the invoice of an offline sale to the format in which the back end returns the invoice of an online sale.
 */
function toReceiptInvoice(
  invoice: PosInvoice,
  { customer, merchant, register }: OlderReceiptFacts,
  { displayInvoiceNumber, completeDate, orderNumber, payments }: PrintedFacts,
): LegacyPosInvoice {
  const figures = createMappedCustomerInvoice(invoice, {});
  const { totalTax, totalTaxInclusive } = invoice;
  // The cast at the end of this object is needed because the calculation library has plain strings where
  // `LegacyPosInvoice` has enums.
  return {
    ...figures,
    // The totals in `figures` are calculated from rounded lines, so they may differ from the amount that the customer
    // was charged. Take the tax and the total with tax from `invoice` instead. Only the subtotal before discounts has
    // to come from `figures`, because `invoice` doesn't contain it.
    ...{ totalTax, totalTaxInclusive, subtotalExclusive: roundAmount(figures.subtotalExclusive) },
    id: 0,
    invoiceNumber: displayInvoiceNumber,
    displayInvoiceNumber,
    orderNumber,
    templateVersionNumber: 2,
    isOfflineFirst: true,
    createdAt: completeDate,
    completeDate,
    registerJson: JSON.stringify(register),
    userName: merchant.name,
    customerVatNumber: customer?.vatNumber,
    Customer: customer,
    VariantToInvoices: figures.VariantToInvoices.map(({ productType, ...line }) => ({
      ...line,
      Product: { type: productType },
    })),
    PayableInvoice: {
      ...figures.PayableInvoice,
      payableInvoices: payments.map(({ PaymentMethod, amount, debitAmount, displayPaymentNumber }) => ({
        Payment: {
          paymentMethod: PaymentMethod.name,
          paidAmount: amount,
          debitAmount,
          invoiceNumber: displayPaymentNumber,
          createdAt: completeDate,
        },
      })),
    },
    payments,
  } as LegacyPosInvoice;
}

function localDay(date: Date): string {
  return `${date.getFullYear()}${addNumberPadding(date.getMonth() + 1)}${addNumberPadding(date.getDate())}`;
}

/**
 * Returns the date in UTC with only the first hyphen removed, such as "202403-05" for 5 March 2024. This unusual format
 * is part of each offline payment number.
 */
function utcMonthAndDay(date: Date): string {
  return date.toISOString().slice(0, 10).replace('-', '');
}
