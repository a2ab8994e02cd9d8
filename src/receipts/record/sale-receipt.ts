import type { ReceiptTypeConstant } from '../../calc/shared-types/invoice-snapshot-types';
import type { TemplateSettings } from '../../core/settings/print-template';

/**
 * All that a receipt says, whichever back end keeps the sale and whatever paper it is for: amounts, texts and
 * times, but no labels. Papers only lay it out. Amounts are in riyals, rates in percent.
 */
export interface SaleReceipt {
  /** of labels and addresses, whatever the screens speak */
  readonly language: ReceiptLanguage;
  readonly type: ReceiptTypeConstant;
  /** the wording beside "Invoice Type" */
  readonly invoiceType: ReceiptTypeConstant | 'sellInvoice' | 'returnInvoice';
  readonly invoiceNumber: string;
  /** the sale that a return takes back */
  readonly saleInvoiceNumber?: string;
  readonly orderNumber?: number | string;
  readonly completedAt: Date;
  readonly dateOfSupply?: Date;
  readonly username: string;
  readonly note: string;
  readonly merchant: {
    readonly name: string;
    readonly address: string;
    readonly vatNumber: string;
    readonly commercialNumber: string;
    readonly logoUrl: string;
  };
  readonly merchantLocation: {
    readonly name: string;
    readonly registerName: string;
    readonly address: string;
    readonly salesman: string;
  };
  readonly customer?: ReceiptCustomer;
  readonly customFields: readonly ReceiptField[];
  readonly lineItems: readonly ReceiptLine[];
  readonly summary: ReceiptSummary;
  readonly payments: readonly ReceiptPayment[];
  readonly templateSetting: TemplateSettings;
}

export type ReceiptLanguage = 'en' | 'ar';

/** Invoices have to be in Arabic unless the merchant decided otherwise. */
export function receiptLanguage({ printLanguage }: TemplateSettings): ReceiptLanguage {
  return printLanguage === 'en' ? 'en' : 'ar';
}

/** An order for the kitchen: the lines that it has to make, under the switches of its own template. */
export type KitchenReceipt = Omit<SaleReceipt, 'summary' | 'payments'>;

export interface ReceiptField {
  readonly name: string;
  readonly value: string;
}

export interface ReceiptCustomer {
  readonly name: string;
  readonly phoneNumber: string;
  readonly vatNumber: string;
  readonly commercialNumber: string;
  readonly nationalId: string;
  readonly address: string;
  readonly customField: readonly ReceiptField[];
}

export interface ReceiptLine {
  readonly id: number;
  readonly name: string;
  readonly sku: string;
  readonly quantity: number;
  /** weight unit */
  readonly unit?: string;
  /** of one, without tax and before discounts */
  readonly price: number;
  /** the same after them; where the whole sale has a discount, lines show none */
  readonly priceAfterPromoOrDiscount: number;
  readonly discountAmount: number;
  readonly promotion?: { readonly name: string; readonly amount: number };
  readonly taxAmount: number;
  readonly taxRate: number;
  /** the line with its extras */
  readonly totalTaxExc: number;
  readonly total: number;
  readonly extras: readonly { readonly name: string; readonly quantity: number; readonly price: number }[];
  readonly eCards: readonly { readonly code: string }[];
  readonly packs: readonly { readonly name: string; readonly rate: number }[];
  readonly composites: readonly { readonly name: string; readonly quantity: number }[];
  readonly serials: readonly ReceiptTrack[];
  readonly batches: readonly (ReceiptTrack & { readonly quantity: number })[];
  readonly customFields: readonly ReceiptField[];
}

export interface ReceiptTrack {
  /** position on the receipt, from 1 */
  readonly sno: number;
  readonly trackNo: string;
}

export interface ReceiptSummary {
  /** without tax and before discounts */
  readonly subtotal: number;
  readonly promotions: number;
  readonly otherDiscounts: number;
  /** off the total, where the customer was promised an amount with tax; else 0 */
  readonly saved: number;
  readonly taxes: readonly { readonly name: string; readonly rate: number; readonly amount: number }[];
  readonly totalTax: number;
  readonly total: number;
  /** what the customer still owes */
  readonly totalDebitAmount: number;
}

export interface ReceiptPayment {
  readonly methodName: string;
  readonly paymentAmount: number;
  readonly paymentNumber: string;
  /** with `username`, of payments that the back end has entered; a text prints as it is */
  readonly paidAt?: Date | string;
  readonly username?: string;
}
