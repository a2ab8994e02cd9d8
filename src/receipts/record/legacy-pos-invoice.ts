import type {
  DiscountType,
  InvoiceStatus,
  InvoiceType,
  PaymentMethodType,
  PaymentOption,
  PaymentStatus,
  TaxationType,
  TrackType,
  VariantType,
} from '../../core/app-constants';
import type { ProductType } from '../../core/app-enums';
import type { Tax } from '../../core/settings/tax-service';

/*
 * One sale or return as the older back end keeps it, and as an offline sale produces it for its receipt.
 * Amounts are in the merchant's currency; "Exclusive" is without tax, "Inclusive" with it. Older invoices
 * lack many fields, and the server may send more: they are carried along.
 */

export interface LegacyPosInvoice {
  readonly id: number;
  readonly type: InvoiceType;
  readonly status?: InvoiceStatus;
  /** shown when `displayInvoiceNumber` is absent */
  readonly invoiceNumber: number | string;
  /** as printed on the receipt and in its barcode */
  readonly displayInvoiceNumber?: string;
  /** the sale that a return returns */
  readonly saleInvoiceId?: number;
  readonly saleInvoiceNumber?: string;
  /** from 2 on the figures are final; before, discounts and unit prices follow from the line totals */
  readonly version?: number;
  /** 1: `settings` is a list of {settingName, settingValue}; 2: a `TemplateSettings` */
  readonly templateVersionNumber?: number;
  /** JSON of the template settings at the time of the sale; a reprint follows them */
  readonly settings?: string;
  readonly registerId?: number;
  /** JSON of the `Register` at the time of the sale */
  readonly registerJson?: string;
  readonly stockLocationId?: number;
  readonly stockLocationName?: string;
  readonly userId?: number;
  readonly userName?: string;
  readonly customerId?: number | null;
  readonly customerName?: string | null;
  readonly customerVatNumber?: string | null;
  readonly Customer?: OlderInvoiceCustomer | null;
  readonly salesmanId?: number | null;
  readonly salesmanUsername?: string | null;
  /** never printed on returns */
  readonly notes?: string | null;
  readonly orderNumber?: number | null;
  readonly createdAt: string;
  /** date text, or milliseconds */
  readonly completeDate?: string | number | null;
  readonly supplyDate?: string | null;
  /** after discounts, with extras */
  readonly subTotalTaxExclusive?: number;
  /** before discounts */
  readonly subtotalExclusive?: number;
  readonly totalDiscountExclusive?: number;
  readonly totalPromotionsAmount?: number;
  readonly totalTax?: number;
  readonly totalTaxInclusive: number;
  /** each tax with its amount, rounded to 2 decimals, and the amount that it was taken of */
  readonly taxCategories?: readonly (Tax & {
    readonly totalAmount: number;
    readonly taxableAmount: number;
  })[];
  readonly promotionGroups?: readonly OlderPromotionGroup[];
  readonly VariantToInvoices: readonly LegacyInvoiceLine[];
  readonly PayableInvoice: LegacyPayableInvoice;
  readonly payments?: readonly LegacyInvoicePayment[];
  readonly CustomFieldsData?: readonly OlderCustomField[];
  /** the preview of the template screen */
  readonly isSample?: boolean;
  /** the sale was first made offline */
  readonly isOfflineFirst?: boolean;
}

export interface OlderCustomField {
  readonly value?: string | null;
  readonly customFieldJSON: { readonly name: string; readonly addToReceiptOption?: boolean };
}

/** What receipts and the return screen read of a customer. */
export interface OlderInvoiceCustomer {
  readonly id?: number;
  readonly name?: string | null;
  readonly mobileNumber?: string | null;
  readonly vatNumber?: string | null;
  readonly commercialRegisterNumber?: string | null;
  readonly nationalId?: number | string | null;
  readonly buildingNo?: string | null;
  readonly streetName?: string | null;
  readonly district?: string | null;
  readonly city?: string | null;
  readonly zip?: string | null;
  readonly additionalNumber?: string | null;
  readonly countryKey?: string | null;
  readonly CustomFieldsData?: readonly OlderCustomField[];
}

/** The lines that a promotion counted (x) and those that it discounted (y), each named by its `sno`. */
export interface OlderPromotionGroup {
  readonly id?: number | string;
  readonly xLineItemQuantities: readonly {
    readonly lineItemId: number | string;
    readonly quantity: number;
  }[];
  readonly yLineItemQuantities: readonly {
    readonly lineItemId: number | string;
    readonly quantity: number;
  }[];
}

export interface LegacyInvoiceLine {
  readonly id?: number;
  /** serial number within the sale; promotion groups and returns refer to it */
  readonly sno: number;
  readonly productVariantId: number;
  readonly sku: string;
  readonly name: string;
  readonly type?: VariantType;
  readonly Product?: { readonly type?: ProductType };
  readonly quantity: number;
  /** of that, given under a promotion */
  readonly promotionQuantity?: number;
  /** unit price before discount; after it on invoices before version 2 */
  readonly costExclusive: number;
  /** unit price before discounts */
  readonly costInclusive?: number;
  /** unit price after discount */
  readonly costDiscountedTaxExclusive?: number;
  /** whole line after discount */
  readonly totalExclusive: number;
  readonly totalInclusive: number;
  /** amount off the whole line, without tax */
  readonly discount?: number;
  readonly discountRate?: number;
  /** the part of the discount that falls on the extras */
  readonly extrasDiscount?: number;
  /** unit price after discount */
  readonly unitPriceDiscountedTaxExclusive?: number;
  readonly unitPriceDiscountedTaxInclusive?: number;
  /** the amount that promotion and discount take off one unit, not a price */
  readonly unitPromotionPriceDiscountedTaxExclusive?: number;
  readonly unitPromotionPriceDiscountedTaxInclusive?: number;
  readonly taxAmount?: number;
  /** JSON of the line's `Tax`; may hold "null" */
  readonly taxJson?: string | null;
  readonly promotion?: {
    readonly id: number | string;
    /** such as "simple" or "conditional" */
    readonly type: string;
    readonly discountType?: DiscountType;
    readonly amount?: number;
  } | null;
  readonly promotionName?: string | null;
  readonly promotionAmount?: number | null;
  readonly VariantToInvoiceExtras?: readonly LegacyInvoiceExtra[];
  readonly VariantToInvoiceTracks?: readonly {
    readonly trackType: TrackType;
    readonly trackNo: string;
    readonly quantity: number;
  }[];
  /** contents of a pack; `rate` is units per pack */
  readonly VariantToInvoicePacks?: readonly { readonly name: string; readonly rate: number }[];
  /** parts of a composite; `rate` is units per composite */
  readonly CompositeVariantToInvoiceParts?: readonly { readonly name: string; readonly rate: number }[];
  /** digital codes sold */
  readonly VariantToInvoiceEcards?: readonly { readonly code: string }[];
  readonly WeightedVariantToInvoice?: { readonly unit: string } | null;
  readonly CustomFieldsData?: readonly OlderCustomField[];
}

export interface LegacyInvoiceExtra {
  readonly name: string;
  /** for the whole line */
  readonly quantity: number;
  /** of one */
  readonly price: number;
  /** of one */
  readonly taxAmount?: number;
}

export interface LegacyPayableInvoice {
  readonly createdAt?: string;
  /** whether the sale's prices include tax */
  readonly taxation?: TaxationType;
  /** names of the payment methods joined by ", ", with "PostPay" while something is left to pay */
  readonly paymentMethod?: string;
  readonly paidAmount?: number;
  /** left to pay */
  readonly debitAmount?: number;
  readonly paymentStatus?: PaymentStatus;
  readonly paymentOption?: PaymentOption;
  /** the general discount; there is one when both are set and the amount is above 0 */
  readonly discountType?: DiscountType | null;
  readonly discountAmount?: number | null;
  readonly payableInvoices?: readonly {
    readonly Payment: OlderPaymentRecord;
    /** who took it */
    readonly userName?: string;
  }[];
  /** the same payments */
  readonly PaymentToPayableInvoices?: readonly {
    /** the part of the debit that returns have settled; may be a text */
    readonly returnInvoicePaidAmount?: number | string;
    readonly Payment: Pick<OlderPaymentRecord, 'paymentMethod' | 'transactionId' | 'receiptId'>;
  }[];
}

export interface OlderPaymentRecord {
  /** the method's name */
  readonly paymentMethod: string;
  readonly paidAmount: number;
  /** left after this payment */
  readonly debitAmount?: number;
  /** the payment's own number */
  readonly invoiceNumber?: number | string;
  readonly invoiceId?: number;
  readonly createdAt?: string;
  /** of a payment at a card terminal */
  readonly transactionId?: string;
  readonly receiptId?: string;
}

export interface LegacyInvoicePayment {
  readonly amount: number;
  readonly PaymentMethod: {
    readonly id: number;
    readonly name: string;
    readonly type: PaymentMethodType;
    readonly isDefault?: boolean;
  };
  readonly paymentNumber?: number | string;
  readonly displayPaymentNumber?: string;
  /** left after this payment */
  readonly debitAmount?: number;
}
