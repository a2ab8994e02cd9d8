import type { ReceiptTypeConstant } from '../../calc/shared-types/invoice-snapshot-types';
import type { TemplateSettings } from '../../core/settings/print-template';

/**
 * The contents of a receipt: amounts, texts and times, but no labels. This format is the same for sales from
 * the older and the newer API, and for all kinds of paper. Amounts are in SAR, and rates are in percent.
 */
export interface SaleReceipt {
  /** The language of the labels and addresses. It doesn't depend on the language of the app. */
  readonly language: ReceiptLanguage;
  readonly type: ReceiptTypeConstant;
  /**
   * What the receipt shows beside the label "Invoice Type", for example that the invoice is for a return. The title of
   * the receipt is in `type` and can differ.
   */
  readonly invoiceType: ReceiptTypeConstant | 'sellInvoice' | 'returnInvoice';
  readonly invoiceNumber: string;
  /** Only on receipts for returned products: the invoice number of the original sale. */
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

export function receiptLanguage({ printLanguage }: TemplateSettings): ReceiptLanguage {
  return printLanguage === 'en' ? 'en' : 'ar';
}

/**
 * The contents of a kitchen ticket, which lists the products that the kitchen has to prepare. Unlike a receipt, the
 * ticket shows no totals and no payments.
 */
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
  /** The unit in which the product is weighed, such as "kg". */
  readonly unit?: string;
  /** The price of one unit, without tax and before discounts. */
  readonly price: number;
  /** The price of one unit after promotions and discounts, but before a discount on the whole sale. */
  readonly priceAfterPromoOrDiscount: number;
  readonly discountAmount: number;
  readonly promotion?: { readonly name: string; readonly amount: number };
  readonly taxAmount: number;
  readonly taxRate: number;
  /**
   * The total of the line without tax, but with extras, such as cheese on a burger. Promotions and the discount on the
   * product are subtracted. A discount on the whole sale isn't.
   */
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
  /** The position in the list of serial numbers or batches, starting with 1. */
  readonly sno: number;
  readonly trackNo: string;
}

export interface ReceiptSummary {
  /** The total without tax and before discounts. */
  readonly subtotal: number;
  readonly promotions: number;
  readonly otherDiscounts: number;
  /** The discount that the receipt shows after "You saved". If this is 0, the receipt leaves the text out. */
  readonly saved: number;
  readonly taxes: readonly { readonly name: string; readonly rate: number; readonly amount: number }[];
  readonly totalTax: number;
  readonly total: number;
  /** The part of `total` that the customer hasn't paid yet. */
  readonly totalDebitAmount: number;
}

export interface ReceiptPayment {
  readonly methodName: string;
  readonly paymentAmount: number;
  readonly paymentNumber: string;
  /**
   * When the payment was made. If this is a string, it is printed unchanged. `paidAt` and `username` are only set for
   * payments that the back end has already stored.
   */
  readonly paidAt?: Date | string;
  readonly username?: string;
}
