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
 * A sale or return in the format of the older API. Offline sales that will be sent to this API have the same format.
 *
 * Amounts are in SAR. "Exclusive" means without tax, "Inclusive" means with tax. Many of these fields are missing in
 * old invoices. The back end may also send fields that aren't listed here.
 */

export interface LegacyPosInvoice {
  readonly id: number;
  readonly type: InvoiceType;
  readonly status?: InvoiceStatus;
  /** The invoice number. It is printed on the receipt only if `displayInvoiceNumber` is missing. */
  readonly invoiceNumber: number | string;
  /** The number that is printed on the receipt and in its barcode. */
  readonly displayInvoiceNumber?: string;
  /** The ID of the sale that this return belongs to. */
  readonly saleInvoiceId?: number;
  readonly saleInvoiceNumber?: string;
  /**
   * The version of the invoice's format. In version 2, the invoice contains its subtotal and the sums of its discounts.
   * For older invoices, the app calculates these amounts from the lines.
   */
  readonly version?: number;
  /**
   * Says what the JSON in `settings` contains: 1 means a list of `{ settingName, settingValue }`, and 2 means a
   * `TemplateSettings`.
   */
  readonly templateVersionNumber?: number;
  /** The settings of the receipt's template at the time of the sale, as JSON. Reprints use these settings, too. */
  readonly settings?: string;
  readonly registerId?: number;
  /** The data of the cash register at the time of the sale, such as its name, as JSON. */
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
  /** The cashier's note. The receipt of a sale can show this note, but the receipt of a return never does. */
  readonly notes?: string | null;
  readonly orderNumber?: number | null;
  readonly createdAt: string;
  /** When the sale was completed: either a date string, or the number of milliseconds since 1970. */
  readonly completeDate?: string | number | null;
  readonly supplyDate?: string | null;
  /** The total without tax, after discounts. Extras, such as cheese on a burger, are included. */
  readonly subTotalTaxExclusive?: number;
  /** The total without tax, before discounts. Extras are included. */
  readonly subtotalExclusive?: number;
  readonly totalDiscountExclusive?: number;
  readonly totalPromotionsAmount?: number;
  readonly totalTax?: number;
  readonly totalTaxInclusive: number;
  /**
   * The taxes of the whole invoice. `totalAmount` is the tax itself, rounded to 2 decimals. `taxableAmount` is the
   * amount on which the tax was charged.
   */
  readonly taxCategories?: readonly (Tax & {
    readonly totalAmount: number;
    readonly taxableAmount: number;
  })[];
  readonly promotionGroups?: readonly OlderPromotionGroup[];
  readonly VariantToInvoices: readonly LegacyInvoiceLine[];
  readonly PayableInvoice: LegacyPayableInvoice;
  readonly payments?: readonly LegacyInvoicePayment[];
  readonly CustomFieldsData?: readonly OlderCustomField[];
  /** Whether this is only an example for the preview of a receipt template. */
  readonly isSample?: boolean;
  /** Whether the sale was made while the app was offline. */
  readonly isOfflineFirst?: boolean;
}

export interface OlderCustomField {
  readonly value?: string | null;
  readonly customFieldJSON: { readonly name: string; readonly addToReceiptOption?: boolean };
}

/** The customer data that is printed on receipts and used for returns. */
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

/**
 * Products that were sold together in one promotion, such as "buy two coffees, get a cake for free". The coffees are in
 * `xLineItemQuantities`, and the cake is in `yLineItemQuantities`. Each `lineItemId` is a line number in the invoice.
 */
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
  /** The number of the line within the sale. Promotions and returns use this number to refer to the line. */
  readonly sno: number;
  readonly productVariantId: number;
  readonly sku: string;
  readonly name: string;
  readonly type?: VariantType;
  readonly Product?: { readonly type?: ProductType };
  readonly quantity: number;
  /**
   * The number of units that a promotion has made cheaper. On a sale, `quantity` includes these units. On a return,
   * `quantity` doesn't include them.
   */
  readonly promotionQuantity?: number;
  /**
   * The unit price without tax. In lines with `extrasDiscount`, this is the price before discounts. In lines without
   * `extrasDiscount`, it is the price after discounts.
   */
  readonly costExclusive: number;
  /** The unit price with tax, before discounts. */
  readonly costInclusive?: number;
  /** The unit price without tax, after promotions and discounts. */
  readonly costDiscountedTaxExclusive?: number;
  /** The total of the line without tax, after discounts. */
  readonly totalExclusive: number;
  readonly totalInclusive: number;
  /** The discount on the whole line, without tax. */
  readonly discount?: number;
  readonly discountRate?: number;
  /**
   * The part of the discount that applies to the extras. If this field is missing, the invoice is very old, and its
   * line totals don't include the extras. Add the extras separately in that case.
   */
  readonly extrasDiscount?: number;
  /** The unit price after the discount, but before promotions. */
  readonly unitPriceDiscountedTaxExclusive?: number;
  readonly unitPriceDiscountedTaxInclusive?: number;
  /**
   * The amount by which the promotion and the discount reduce the price of one unit. The field's name is misleading,
   * because this isn't a price.
   */
  readonly unitPromotionPriceDiscountedTaxExclusive?: number;
  readonly unitPromotionPriceDiscountedTaxInclusive?: number;
  readonly taxAmount?: number;
  /** The line's `Tax` as JSON. The string can also be "null". */
  readonly taxJson?: string | null;
  readonly promotion?: {
    readonly id: number | string;
    /** The type of the promotion, such as "simple" or "conditional". */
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
  /** The products in a pack. One pack contains `rate` units of each product. */
  readonly VariantToInvoicePacks?: readonly { readonly name: string; readonly rate: number }[];
  /**
   * The parts of a composite product, such as the items in a gift basket. `rate` is the number of units of the part in
   * one basket.
   */
  readonly CompositeVariantToInvoiceParts?: readonly { readonly name: string; readonly rate: number }[];
  /** The codes of the digital gift cards in this line. */
  readonly VariantToInvoiceEcards?: readonly { readonly code: string }[];
  readonly WeightedVariantToInvoice?: { readonly unit: string } | null;
  readonly CustomFieldsData?: readonly OlderCustomField[];
}

export interface LegacyInvoiceExtra {
  readonly name: string;
  /** The quantity of this extra in the whole line, such as 2 for two teas with honey. */
  readonly quantity: number;
  /** The price of one extra, without tax. */
  readonly price: number;
  /** The tax on one extra. */
  readonly taxAmount?: number;
}

export interface LegacyPayableInvoice {
  readonly createdAt?: string;
  /** Whether the prices of the sale include tax. */
  readonly taxation?: TaxationType;
  /**
   * The names of the payment methods, separated by ", ". "PostPay" is one of them while the customer still owes money.
   */
  readonly paymentMethod?: string;
  readonly paidAmount?: number;
  /** The amount that the customer still owes. */
  readonly debitAmount?: number;
  readonly paymentStatus?: PaymentStatus;
  readonly paymentOption?: PaymentOption;
  /**
   * Whether the discount on the whole sale is a percentage or a fixed amount. If `discountAmount` is 0, there is no
   * discount on the whole sale, even if this field is set.
   */
  readonly discountType?: DiscountType | null;
  readonly discountAmount?: number | null;
  readonly payableInvoices?: readonly {
    readonly Payment: OlderPaymentRecord;
    /** The user who received the payment. */
    readonly userName?: string;
  }[];
  /**
   * The same payments as in `payableInvoices`, with more details. For example, if the customer's refund was used to pay
   * off a debt, this list shows the amount.
   */
  readonly PaymentToPayableInvoices?: readonly {
    /**
     * The part of the customer's debt that was paid off with the refund for returned products. The back end sometimes
     * sends this amount as a string.
     */
    readonly returnInvoicePaidAmount?: number | string;
    readonly Payment: Pick<OlderPaymentRecord, 'paymentMethod' | 'transactionId' | 'receiptId'>;
  }[];
}

export interface OlderPaymentRecord {
  readonly paymentMethod: string;
  readonly paidAmount: number;
  /** The amount that the customer still owed after this payment. */
  readonly debitAmount?: number;
  /** The number of the payment, not of the invoice. */
  readonly invoiceNumber?: number | string;
  readonly invoiceId?: number;
  readonly createdAt?: string;
  /** The ID of the transaction at a card terminal. Missing for other payments. */
  readonly transactionId?: string;
  /** The ID of the receipt that the card terminal created. Missing or `null` if there is none. */
  readonly receiptId?: string | null;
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
  /** The amount that the customer still owed after this payment. */
  readonly debitAmount?: number;
}
