import type { RecordedPromotion } from '../product/product-variant';

/** A sale as the till sends it to the older back end. */
export interface LegacySaleInvoicePayload {
  readonly registerId: number;
  readonly shiftId?: number | null;
  readonly userId?: number | null;
  readonly customerId?: number | null;
  /** Whether the prices include tax: "Inclusive" or "Exclusive". */
  readonly taxation: string;
  readonly sellType?: string;
  readonly products: readonly LegacySaleProduct[];
  /** Empty for a sale wholly on credit. */
  readonly payments?: readonly SalePayment[];
  readonly generalDiscountAmount?: number | null;
  /** "percentage" (0 to 100) or "fixed" */
  readonly generalDiscountType?: string | null;
  /** Change given back. */
  readonly restForCustomer?: number;
  readonly salesmanDetails?: { readonly id: number | null; readonly name: string | null } | null;
  readonly supplyDate?: string | null;
  readonly promotionGroups?: readonly unknown[];
  /** Tells a repeated request from a new sale. */
  readonly transactionReferenceId?: string;
  readonly timezoneOffset?: string;
  readonly notes?: string | null;
  readonly invoiceId?: null;
  readonly version?: number;
  readonly templateVersionNumber?: number;
  readonly templateSettings?: unknown;
  readonly displayInvoiceNumber?: string;
  readonly orderNumber?: number | null;
  readonly paymentDueDate?: string | null;
  readonly completeDate?: string;
  readonly customFieldsData?: readonly unknown[];
}

export interface LegacySaleProduct {
  /** The product's: the variant is found by its `sku`. */
  readonly id?: number;
  readonly sku: string;
  readonly name: string;
  readonly quantity: number;
  /** Before promotion and discount. */
  readonly price: number;
  readonly initPrice?: number;
  readonly priceAfterDiscount?: number;
  readonly discountPercentage?: number | null;
  /** Absent or empty: the promotion is only recorded, the price stays. */
  readonly promotionId?: number | string | null;
  /** Filled in from the variant when the till sent none. */
  promotion?: RecordedPromotion | null;
  /** Units that get the promotion; 0 means all. */
  readonly promotionQuantity?: number | null;
  readonly promotionAmount?: number | null;
  readonly calculatedPromotionAmount?: number | null;
  /** `quantity` is for one unit of the line. */
  readonly extras?: readonly { readonly id: number; readonly price: number; readonly quantity: number }[];
  readonly serials?: readonly string[];
  readonly batches?: readonly SoldBatch[];
  readonly ecards?: readonly string[];
  /** Parts of a composite, or the serials and batches of a package's content. */
  readonly childrens?: readonly SoldChild[];
}

export interface SoldBatch {
  readonly trackNo: string | number;
  readonly quantity?: number;
}

export interface SoldChild {
  readonly sku: string;
  readonly batches?: readonly SoldBatch[];
  readonly serials?: readonly string[];
}

export interface SalePayment {
  readonly amount: number;
  readonly PaymentMethod: { readonly id?: number; readonly name: string; readonly type?: string };
  paymentNumber?: number;
  displayPaymentNumber?: string;
  /** What was open after this payment. */
  debitAmount?: number;
}
