import { invoiceService } from '../../pos-core/numbering/invoice-service';
import type { CustomFieldData } from './custom-field-data';
import type { VariantToInvoice } from './invoice-row';
import { payableInvoice } from './payable-invoice';
import type { PosInvoice } from './pos-invoice';
import { posInvoiceCalculationService as money } from './pos-invoice-calculation-service';
import type { LegacySaleInvoicePayload, SalePayment } from './sale-request';

export interface Customer {
  readonly id: number;
  readonly name?: string;
  readonly mobileNumber?: string;
  readonly CustomFieldsData?: readonly CustomFieldData[];
}

export interface InvoiceLocation {
  readonly id: number;
  readonly name?: string | null;
}

/**
 * The numbers that the caller has reserved for a new invoice. If the order number or the invoice number is missing, the
 * number in the sale request is used.
 */
export interface PosInvoiceNumbering {
  readonly orderNumber?: number;
  readonly nextInvoiceNumber?: number;
  /**
   * The last payment number that was used, despite the field's name. If it is 7, all payments of the invoice get the
   * number 8. If it is missing, the invoice is created without payments.
   */
  readonly nextPaymentNumber?: number;
  /** The settings of the receipt template. By default, the settings in the sale request are used. */
  readonly settings?: unknown;
  readonly isOfflineFirst?: boolean;
}

export function createPosInvoice(
  request: LegacySaleInvoicePayload,
  customer: Customer | null | undefined,
  stockLocation: InvoiceLocation,
  register: { readonly id: number; readonly name?: string },
  rows: readonly VariantToInvoice[],
  merchant: { readonly companyName?: string },
  numbering: PosInvoiceNumbering = {},
): PosInvoice {
  const subtotal = money.calculateSubtotalTaxExclusive(rows);
  const totalTax = money.calculateTotalTax(rows);
  const total = money.add(subtotal, totalTax);
  const { nextInvoiceNumber, nextPaymentNumber } = numbering;
  const [registerId, locationId] = [register.id, stockLocation.id];
  const settings = numbering.settings ?? request.templateSettings;

  return {
    status: 'Completed',
    registerJson: JSON.stringify({ name: register.name, StockLocation: stockLocation }),
    displayInvoiceNumber: nextInvoiceNumber
      ? generateDisplayInvoiceNumber(new Date(), nextInvoiceNumber, registerId, locationId)
      : request.displayInvoiceNumber,
    companyName: merchant.companyName,
    userId: request.userId,
    notes: request.notes,
    orderNumber: numbering.orderNumber ?? request.orderNumber,
    supplyDate: request.supplyDate,
    templateVersionNumber: request.templateVersionNumber,
    customerName: customer?.name,
    customerId: customer?.id,
    customerMobileNumber: customer?.mobileNumber,
    type: 'POSSale',
    registerId,
    stockLocationName: stockLocation.name,
    stockLocationId: stockLocation.id,
    subTotalTaxExclusive: money.roundTo2Decimals(subtotal),
    totalTax: money.roundTo2Decimals(totalTax),
    totalTaxInclusive: money.roundTo2Decimals(total),
    PayableInvoice: payableInvoice(request, total, Boolean(customer)),
    VariantToInvoices: rows,
    completeDate: request.completeDate ? new Date(request.completeDate) : new Date(),
    salesmanUsername: request.salesmanDetails?.name,
    salesmanId: request.salesmanDetails?.id,
    sellType: request.sellType,
    version: request.version,
    payments: nextPaymentNumber
      ? mapPaymentInvoiceNumbers(request.payments ?? [], nextPaymentNumber, locationId, registerId, total)
      : [],
    invoiceNumber: nextInvoiceNumber,
    settings: settings === undefined ? undefined : JSON.stringify(settings),
    promotionGroups: request.promotionGroups ?? [],
    CustomFieldsData: request.customFieldsData ?? [],
    isOfflineFirst: numbering.isOfflineFirst,
  };
}

/**
 * Returns a number such as "S20240305-1A2B3C-15". The part in the middle is random, because two devices could otherwise
 * create the same number.
 */
export function generateDisplayInvoiceNumber(
  completionDate: Date,
  invoiceNumber: number,
  registerId: number,
  stockLocationId: number,
): string {
  // `isOffline` adds a random part to the number. Without this part, two devices could create the same number.
  const origin = { isOffline: true, registerId, stockLocationId };
  return invoiceService.getInvoiceNumber({ ...origin, completionDate, invoiceNumber });
}

/**
 * Gives all payments of an invoice the same payment number. Also sets the `debitAmount` of each payment: the amount
 * that the customer still owed after this payment.
 */
export function mapPaymentInvoiceNumbers(
  payments: readonly SalePayment[],
  nextPaymentNumber: number,
  stockLocationId: number,
  registerId: number,
  invoiceTotal: number,
): readonly SalePayment[] {
  const paymentNumber = nextPaymentNumber + 1;
  const displayPaymentNumber = invoiceService.getPaymentNumber({
    completionDate: new Date(),
    timezone: 'UTC',
    isOffline: true,
    registerId,
    stockLocationId,
    paymentNumber,
  });
  let open = invoiceTotal;
  for (const payment of payments) {
    open = money.subtract(open, payment.amount);
    payment.paymentNumber = paymentNumber;
    payment.displayPaymentNumber = displayPaymentNumber;
    payment.debitAmount = open;
  }
  return payments;
}
