import type { ReceiptTypeConstant } from '../../shared-types/invoice-snapshot-types';
import type { TrackTypeConstant } from '../../shared-types/product-enums';
import type { Cart, CartECard, DiscountSummary } from '../cart/cart-types';

/**
 * A point in time: a `Date` if this device has just created the invoice snapshot, or an ISO string if the snapshot was
 * sent or stored as JSON.
 */
type Moment = Date | string;

/**
 * A completed sale or return as its receipt shows it. The snapshot stays the same even if products or customers change
 * later.
 */
export interface InvoiceSnapshot<Settings extends ReceiptSettings = ReceiptSettings> {
  readonly id?: number;
  readonly type: ReceiptTypeConstant;
  readonly invoiceNumber: string;
  /** If this is the receipt of a return, the number of the sale whose products were returned. */
  readonly saleInvoiceNumber?: string;
  readonly orderNumber?: number | string;
  readonly completedAt: Moment;
  readonly dateOfSupply?: Moment;
  readonly userId: number;
  readonly username: string;
  readonly note: string;
  readonly merchant: SnapshotMerchant;
  readonly merchantLocation: SnapshotLocation;
  readonly customer?: SnapshotCustomer;
  readonly lineItems: readonly InvoiceSnapshotLine[];
  readonly summary: InvoiceSnapshotSummary;
  readonly payments: readonly SnapshotPayment[];
  readonly customFields: readonly SnapshotCustomField[];
  readonly templateSetting: Settings;
  readonly templateVersionNumber: number;
  readonly commentImageUrl: string;
}

export interface InvoiceSnapshotSummary {
  readonly total: number;
  readonly subtotal: number;
  /** Only the discount on the whole invoice. `discounts` also contains the discounts on products and the promotions. */
  readonly totalDiscount: number;
  readonly totalTax: number;
  readonly discounts: DiscountSummary;
  readonly taxes: readonly SnapshotTax[];
  /** The amount that the customer still owes. */
  readonly totalDebitAmount: number;
  /** The number of lines, not of units. */
  readonly totalItems: number;
}

export interface SnapshotTax {
  readonly id?: number;
  readonly name?: string;
  readonly rate: number;
  readonly amount: number;
}

export interface InvoiceSnapshotLine {
  /** The ID of the sold variant, not of the line. */
  readonly id: number;
  readonly sku: string;
  readonly name: string;
  readonly type: string;
  readonly quantity: number;
  /** The price of one unit without tax, before discounts. */
  readonly price: number;
  readonly priceAfterPromoOrDiscount: number;
  readonly discountAmount: number;
  readonly discountRate: number;
  readonly promotion?: { readonly id: number; readonly name: string; readonly amount: number };
  readonly subtotal: number;
  readonly totalTaxExc: number;
  readonly taxAmount: number;
  readonly taxRate: number;
  readonly total: number;
  /** The weight unit, or an empty string for products that aren't sold by weight. */
  readonly weighted?: { readonly id: 0; readonly unit: string } | '';
  readonly extras: readonly SnapshotExtra[];
  readonly packs: readonly (SnapshotPart & { readonly rate: number })[];
  readonly composites: readonly SnapshotPart[];
  /**
   * Whether the product has serial numbers or batch numbers. The numbers are always stored in both lists, `serials` and
   * `batches`, but the receipt only prints the list of the right kind.
   */
  readonly trackType?: TrackTypeConstant;
  readonly serials: readonly SnapshotSerial[];
  readonly batches: readonly (SnapshotSerial & { readonly quantity: number })[];
  readonly eCards: readonly CartECard[];
  readonly customFields: readonly SnapshotCustomField[];
}

export interface SnapshotExtra {
  readonly id: number;
  readonly sku?: string;
  readonly name: string;
  readonly price: number;
  readonly quantity: number;
  /** The position in the list of extras, starting from 1. */
  readonly sno: number;
  /** The subtotal of the receipt line that the extra belongs to, not of the extra. The same is true of `total`. */
  readonly subtotal: number;
  readonly total: number;
}

export interface SnapshotPart {
  readonly id: number;
  readonly name: string;
  readonly quantity: number;
}

export interface SnapshotSerial {
  readonly id: number;
  /** The position in the list of serial numbers or batches, starting from 1. */
  readonly sno: number;
  readonly trackNo: string;
}

export interface SnapshotCustomer {
  readonly id?: number | string;
  readonly name?: string | null;
  readonly phoneNumber?: string | null;
  readonly vatNumber?: string | null;
  readonly commercialNumber?: string | null;
  readonly nationalId?: string;
  readonly address?: string;
  readonly customField: readonly unknown[];
}

export interface SnapshotCustomField {
  readonly customFieldId: number;
  readonly customFieldJSON: unknown;
  readonly module: string;
  readonly referenceId: number;
  readonly value: unknown;
}

export interface SnapshotMerchant {
  readonly id: number;
  readonly name: string;
  readonly address?: string | null;
  readonly vatNumber?: string | null;
  readonly commercialNumber?: string | null;
  readonly logoUrl?: string | null;
}

export interface SnapshotLocation {
  readonly id: number;
  readonly name: string;
  readonly address: string;
  readonly registerId: number;
  readonly registerName: string;
  readonly salesman?: string | null;
  readonly salesmanId?: number | null;
}

export interface SnapshotPayment {
  /**
   * The ID of the payment in the back end. If the device creates the snapshot, this is 0, because the ID isn't known
   * yet.
   */
  readonly id: number;
  readonly methodId: number;
  readonly methodName: string;
  readonly paymentAmount: number;
  readonly date: Moment;
  readonly formattedDate: string;
  readonly userId: number;
  readonly username: string;
  /**
   * The number of the payment, such as "PayS20240306-41". It is missing until the sale is completed and gets its
   * invoice number.
   */
  paymentNumber?: string | null;
}

/** The data that a receipt needs in addition to the sale itself, such as the name of the merchant. */
export interface InvoiceSnapshotOptions {
  invoiceId?: number;
  /** `null` if the sale doesn't have an invoice number yet. */
  invoiceNumber: string | null;
  orderNumber?: number | string;
  saleInvoiceNumber?: string;
  merchant: SnapshotMerchant;
  merchantLocation: SnapshotLocation;
  templateVersionNumber: number;
  userId: number;
  username: string;
  payments: SnapshotPayment[];
  isReturn?: boolean;
}

/**
 * The only settings of a receipt template that this library reads. A template has more settings, which are copied into
 * the invoice snapshot unchanged.
 */
export interface ReceiptSettings {
  readonly commentImage?: string | null;
  /** Whether the shop sells to businesses. If so, all receipts must be full tax invoices. */
  readonly sellOnB2B?: boolean | null;
}

/** The data about a sale from which its receipt is created, such as the sold products and the customer. */
export interface SnapshotPayload<Settings extends ReceiptSettings = ReceiptSettings> {
  readonly cart: Pick<Cart, 'lineItems' | 'amountSummary' | 'discount' | 'discountSummary' | 'taxSummary'>;
  readonly payments: readonly { readonly type: string; readonly amount: number }[];
  /** The customer, or an empty string if the cashier chose none. */
  readonly customer?: SnapshotCustomerSource | '' | null;
  readonly customFieldsData?: readonly CustomFieldEntry[] | null;
  readonly notes?: string | null;
  readonly paymentDueDate?: string | null;
  readonly templateSettings: Settings;
}

export type CustomFieldEntry = Omit<SnapshotCustomField, 'referenceId'> & {
  readonly referenceId?: number | null;
};

export interface SnapshotCustomerSource {
  readonly id?: number | string;
  readonly name?: string | null;
  readonly mobileNumber?: string | null;
  readonly vatNumber?: string | null;
  readonly commercialRegisterNumber?: string | null;
  readonly nationalId?: number | string | null;
  readonly address?: CustomerAddress | string | null;
  readonly CustomFieldsData?: readonly unknown[] | null;
}

export interface CustomerAddress {
  readonly buildingNumber?: string | null;
  readonly streetName?: string | null;
  readonly district?: string | null;
  readonly city?: string | null;
  readonly countryKey?: string | null;
}
