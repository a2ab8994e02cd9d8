import type { RecordedRow, VariantToInvoice } from './invoice-row';
import type { SalePayment } from './sale-request';

/** The invoice for a sale, calculated from the request that the app sends to the back end. */
export interface PosInvoice {
  readonly status: string;
  /** The register's name and location at the time of the sale, as a JSON string. */
  readonly registerJson: string;
  readonly displayInvoiceNumber?: string;
  readonly companyName?: string;
  readonly userId?: number | null;
  readonly notes?: string | null;
  readonly orderNumber?: number | null;
  readonly supplyDate?: string | null;
  readonly templateVersionNumber?: number;
  readonly customerName?: string;
  readonly customerId?: number;
  readonly customerMobileNumber?: string;
  readonly type: 'POSSale';
  readonly registerId: number;
  readonly stockLocationName?: string | null;
  readonly stockLocationId: number;
  /** The total without tax after all discounts. Like the two totals below, it is rounded to 2 decimals. */
  readonly subTotalTaxExclusive: number;
  readonly totalTax: number;
  readonly totalTaxInclusive: number;
  readonly PayableInvoice: PayableInvoice;
  readonly VariantToInvoices: readonly VariantToInvoice[];
  readonly completeDate: Date;
  readonly salesmanUsername?: string | null;
  readonly salesmanId?: number | null;
  readonly sellType?: string;
  readonly version?: number;
  readonly payments: readonly SalePayment[];
  readonly invoiceNumber?: number | string;
  /** The settings of the receipt template at the time of the sale, as a JSON string. */
  readonly settings?: string;
  readonly promotionGroups: readonly unknown[];
  readonly CustomFieldsData: readonly unknown[];
  readonly isOfflineFirst?: boolean;
}

/**
 * A stored invoice. Some amounts may be missing from its lines if the invoice was created outside this app, for example
 * by an online shop.
 */
export type RecordedInvoice = Omit<PosInvoice, 'VariantToInvoices'> & {
  readonly VariantToInvoices: readonly RecordedRow[];
};

export interface PayableInvoice {
  readonly discountAmount?: number;
  readonly discountType?: string | null;
  readonly taxation: string;
  readonly restForCustomer?: number;
  readonly paymentOption: 'PayNow' | 'PayLater';
  readonly totalBeforePayment: number;
  readonly totalAfterPayment: number;
  readonly debitAmount: number;
  readonly paidAmount: number;
  readonly paymentStatus?: PaymentStatus;
  /**
   * The names of the payment methods, separated by commas. The last one is "PostPay" if the customer still owes money.
   */
  readonly paymentMethod: string;
  readonly paymentMethodId?: number;
  /** The due date in milliseconds since 1970. */
  readonly paymentDueDate: number;
}

export type PaymentStatus = 'Paid' | 'PartiallyPaidDebtor' | 'NotPaidDebtor';
