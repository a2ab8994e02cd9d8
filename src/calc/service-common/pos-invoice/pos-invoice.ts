import type { SalePayment } from './sale-request';
import type { RecordedRow, VariantToInvoice } from './invoice-row';

/** A sale as the server assembles it. */
export interface PosInvoice {
  readonly status: string;
  /** JSON text of the register's name and location at the time of the sale. */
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
  /** After all discounts, rounded to 2 decimals like the two totals below. */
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
  /** JSON text of the receipt's settings at the time of the sale. */
  readonly settings?: string;
  readonly promotionGroups: readonly unknown[];
  readonly CustomFieldsData: readonly unknown[];
  readonly isOfflineFirst?: boolean;
}

/** An invoice as any program may have stored it. */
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
  /** Names of the methods, with "PostPay" while something is open. */
  readonly paymentMethod: string;
  readonly paymentMethodId?: number;
  /** Milliseconds since 1970. */
  readonly paymentDueDate: number;
}

export type PaymentStatus = 'Paid' | 'PartiallyPaidDebtor' | 'NotPaidDebtor';
