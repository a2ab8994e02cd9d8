import type { RecordedPromotion } from '../product/product-variant';

/** The request body for storing a sale, in the older of the back end's two APIs. */
export interface LegacySaleInvoicePayload {
  readonly registerId: number;
  readonly shiftId?: number | null;
  readonly userId?: number | null;
  readonly customerId?: number | null;
  /** Whether the prices include tax: "Inclusive" or "Exclusive". */
  readonly taxation: string;
  readonly sellType?: string;
  readonly products: readonly LegacySaleProduct[];
  /** The customer's payments. Empty if the customer pays nothing at the time of the sale. */
  readonly payments?: readonly SalePayment[];
  readonly generalDiscountAmount?: number | null;
  /** Says whether `generalDiscountAmount` is a percentage ("percentage") or an amount of money ("fixed"). */
  readonly generalDiscountType?: string | null;
  /** The change that the customer got back. */
  readonly restForCustomer?: number;
  readonly salesmanDetails?: { readonly id: number | null; readonly name: string | null } | null;
  readonly supplyDate?: string | null;
  readonly promotionGroups?: readonly unknown[];
  /** The ID that the app gave the sale. The back end uses it to recognise a retried request. */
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
  /**
   * The ID of the product. This ID doesn't say which variant of the product was sold, such as size M or L of a T-shirt.
   * So the back end ignores the ID and finds the sold variant by its `sku`.
   */
  readonly id?: number;
  readonly sku: string;
  readonly name: string;
  readonly quantity: number;
  /**
   * The unit price before promotion and discount. The back end calculates with this price, and ignores `initPrice` and
   * `priceAfterDiscount`.
   */
  readonly price: number;
  readonly initPrice?: number;
  readonly priceAfterDiscount?: number;
  readonly discountPercentage?: number | null;
  /** The ID of the promotion that the app applied. Without this ID, `promotion` doesn't lower the price. */
  readonly promotionId?: number | string | null;
  /**
   * The promotion of the line. Not `readonly`, because the calculation of the invoice adds the product's own promotion
   * if the app sent none.
   */
  promotion?: RecordedPromotion | null;
  /** How many units get the promotion. 0 means all units. */
  readonly promotionQuantity?: number | null;
  readonly promotionAmount?: number | null;
  readonly calculatedPromotionAmount?: number | null;
  /**
   * The extras on each unit. For two burgers with one slice of cheese each, the `quantity` of the cheese is 1, not 2.
   */
  readonly extras?: readonly { readonly id: number; readonly price: number; readonly quantity: number }[];
  readonly serials?: readonly string[];
  readonly batches?: readonly SoldBatch[];
  readonly ecards?: readonly string[];
  /** For a composite product, its parts. For a pack, the serial numbers and batches of the units inside. */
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
  /** The amount that was still unpaid after this payment. */
  debitAmount?: number;
}
