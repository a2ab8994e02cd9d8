import type { ReceiptTypeConstant } from '../../shared-types/invoice-snapshot-types';
import type { TrackTypeConstant } from '../../shared-types/product-enums';
import type { Cart, CartECard, DiscountSummary } from '../cart/cart-types';

/** A `Date` in a snapshot made on this device, ISO text in one that was sent or stored as JSON. */
type Moment = Date | string;

/** A completed sale or return as its receipt shows it, whatever becomes of its records later. */
export interface InvoiceSnapshot<Settings extends ReceiptSettings = ReceiptSettings> {
  readonly id?: number;
  readonly type: ReceiptTypeConstant;
  readonly invoiceNumber: string;
  /** The sale that a return refers to. */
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
  /** The invoice discount alone; `discounts` has all of them. */
  readonly totalDiscount: number;
  readonly totalTax: number;
  readonly discounts: DiscountSummary;
  readonly taxes: readonly SnapshotTax[];
  /** What the customer still owes. */
  readonly totalDebitAmount: number;
  /** Lines, not units. */
  readonly totalItems: number;
}

export interface SnapshotTax {
  readonly id?: number;
  readonly name?: string;
  readonly rate: number;
  readonly amount: number;
}

/** `sno`, wherever it stands, is the position on the receipt, from 1. */
export interface InvoiceSnapshotLine {
  /** The variant. */
  readonly id: number;
  readonly sku: string;
  readonly name: string;
  readonly type: string;
  readonly quantity: number;
  /** Unit price without tax and before discounts. */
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
  /** Empty text for goods that are not weighed. */
  readonly weighted?: { readonly id: 0; readonly unit: string } | '';
  readonly extras: readonly SnapshotExtra[];
  readonly packs: readonly (SnapshotPart & { readonly rate: number })[];
  readonly composites: readonly SnapshotPart[];
  /** Says which of `serials` and `batches` the tracks are: both lists hold the same ones. */
  readonly trackType?: TrackTypeConstant;
  readonly serials: readonly SnapshotSerial[];
  readonly batches: readonly (SnapshotSerial & { readonly quantity: number })[];
  readonly eCards: readonly CartECard[];
  readonly customFields: readonly SnapshotCustomField[];
}

/** `subtotal` and `total` are those of the line that the extra belongs to. */
export interface SnapshotExtra {
  readonly id: number;
  readonly sku?: string;
  readonly name: string;
  readonly price: number;
  readonly quantity: number;
  readonly sno: number;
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
  /** 0 for a payment taken on this device. */
  readonly id: number;
  readonly methodId: number;
  readonly methodName: string;
  readonly paymentAmount: number;
  readonly date: Moment;
  /** Printed as it is. */
  readonly formattedDate: string;
  readonly userId: number;
  readonly username: string;
  /** Given when the sale is numbered. */
  paymentNumber?: string | null;
}

/** What a snapshot takes from outside the sale itself. */
export interface InvoiceSnapshotOptions {
  invoiceId?: number;
  /** Given when the sale is numbered, like `orderNumber`. */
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

/** The settings of a receipt template that decide about the snapshot; it keeps all of them. */
export interface ReceiptSettings {
  readonly commentImage?: string | null;
  /** The shop sells to businesses: its receipts are full tax invoices. */
  readonly sellOnB2B?: boolean | null;
}

/** What a snapshot reads of the record that a sale is sent in. */
export interface SnapshotPayload<Settings extends ReceiptSettings = ReceiptSettings> {
  readonly cart: Pick<Cart, 'lineItems' | 'amountSummary' | 'discount' | 'discountSummary' | 'taxSummary'>;
  readonly payments: readonly { readonly type: string; readonly amount: number }[];
  /** Empty text when no customer was chosen. */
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
