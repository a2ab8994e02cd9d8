import type { InvoiceSnapshot } from '../../src/calc/pos-core/snapshot/invoice-snapshot-types';
import type { CustomerRow, TaxCategory } from '../../src/calc/service-common/pos-invoice/customer-invoice';
import { round, sum } from '../amounts';
import type { customerRecord } from '../customers/customer-record';

/**
 * One sale or return, made through the older or the newer API family. Only its payments change later; the rest stays
 * as it was sold, even when a product is changed or deleted. Amounts of a return are negative.
 */
export interface StoredInvoice {
  readonly id: number;
  readonly type: 'POSSale' | 'POSReturn';
  /** On a return: the ID of the sale whose products came back. */
  readonly saleId?: number;
  /**
   * The ID that the device gave the invoice. A request with a known reference is a retry and creates no new invoice.
   */
  readonly reference: string;
  /** Ends in "-" and the counter, such as "S20270102-148". */
  number: string;
  /** The number on the customer's receipt, if it differs from `number`. */
  printedNumber?: string;
  orderNumber: number | undefined;
  /** When the customer paid, by the device's clock. */
  completedAt: Date;
  readonly isOfflineFirst: boolean;

  readonly registerId: number;
  readonly shiftId: number | null;
  readonly locationId: number;
  readonly userId: number;
  readonly salesman: { readonly id: number; readonly name: string } | undefined;
  readonly customer: SoldTo | undefined;

  /** Says whether the prices and the invoice discount include tax. */
  readonly taxation: string;
  readonly sellType: string;
  readonly discount: { readonly type: string | undefined; readonly amount: number };
  readonly promotionGroups: readonly unknown[];
  readonly lines: readonly StoredLine[];
  readonly totals: InvoiceTotals;
  /** Each tax with the amount on which it was charged. */
  readonly taxes: readonly TaxCategory[];

  readonly payments: StoredPayment[];
  /** The change that the customer got back. */
  readonly change: number;

  /** The reference of the online order that the customer picked up with this sale. */
  readonly orderReference?: string;
  readonly notes: string;
  readonly supplyDate: string | undefined;
  /** JSON text of the receipt's settings at the time of the sale. */
  readonly receiptSettings: string;
  /** The sale is older than receipt templates, so `receiptSettings` holds a list instead of an object. */
  readonly isFromBeforeTemplates?: boolean;
  /** The receipt's content; only sales of the newer API family have one. */
  snapshot?: InvoiceSnapshot;
}

export type StoredLine = CustomerRow & {
  readonly id: number;
  /** On a return: the ID of the line in the sale. */
  readonly soldLineId?: number;
  /** What one unit cost the merchant, with its extras and without tax. */
  readonly unitCost: number;
};

/** The details on a receipt other than its products. */
export interface ReceiptFacts {
  /** The device made the sale offline and numbered the receipt itself. */
  readonly isFromDevice: boolean;
  readonly number: string;
  /** The number on the customer's receipt, if another sale already has that number. */
  readonly printedNumber?: string;
  readonly paymentNumbers: readonly string[];
  readonly orderNumber?: number;
  readonly completedAt: Date;
  /** JSON text of the template's settings. */
  readonly settings: string;
}

type CustomerRecord = ReturnType<typeof customerRecord>;
/** The customer's record at the time of the sale; only the ID if the record had been deleted by then. */
export type SoldTo = Pick<CustomerRecord, 'id'> & Partial<CustomerRecord>;

/** An invoice that has not been stored yet, so it and its lines have no IDs. */
export type InvoiceEntry = Omit<StoredInvoice, 'id' | 'lines'> & {
  readonly lines: readonly Omit<StoredLine, 'id'>[];
};

export interface InvoiceTotals {
  /** Without tax, before promotions and discounts. */
  readonly subtotal: number;
  readonly promotions: number;
  readonly discounts: number;
  readonly withoutTax: number;
  readonly tax: number;
  /** The amount to pay. */
  readonly total: number;
}

/** A payment by the customer, or on a return a refund to the customer. */
export interface StoredPayment {
  number: string;
  readonly method: { readonly id?: number; readonly name: string; readonly type?: string };
  readonly amount: number;
  /** What the customer still owed after this payment. */
  readonly owedAfter: number;
  readonly paidAt: Date;
  /** The part of `owedAfter` that later returns have settled. */
  settledByReturns: number;
  /**
   * The ID that the device gave a payment made after the sale. A request with a known reference is a retry and adds no
   * new payment.
   */
  readonly reference?: string;
  /* These three exist only for payments at a card terminal. */
  readonly transactionId?: string;
  readonly receiptId?: string;
  readonly terminalId?: string;
}

export interface BookContent {
  readonly counters: InvoiceBook['counters'];
  readonly invoices: readonly StoredInvoice[];
}

/** All invoices of a merchant, with the counters that number them. */
export class InvoiceBook {
  /** The last number used for each kind of document. */
  readonly counters = { sale: 0, return: 0, payment: 0, order: 0 };
  private readonly invoices: StoredInvoice[] = [];
  /**
   * Sales that a phone's card terminal has not charged yet, by their reference. Calling the function applies the sale's
   * effects on stock and register.
   */
  private readonly awaitingCharge = new Map<string, () => void>();
  private lineCount = 0;

  /** A copy of all invoices and counters, with which another book can be opened. */
  copy(): BookContent {
    return structuredClone({ counters: this.counters, invoices: this.invoices });
  }

  load({ counters, invoices }: BookContent): void {
    Object.assign(this.counters, counters);
    this.invoices.splice(0, Infinity, ...invoices);
    this.lineCount = Math.max(0, ...invoices.flatMap(({ lines }) => lines.map(({ id }) => id)));
  }

  /** All invoices in the order of their arrival, without sales that are still waiting for their card charge. */
  all(): readonly StoredInvoice[] {
    return this.invoices.filter((invoice) => !this.isAwaitingCharge(invoice));
  }

  get(id: number): StoredInvoice | undefined {
    const invoice = this.invoices[id - 1];
    return invoice && !this.isAwaitingCharge(invoice) ? invoice : undefined;
  }

  /** Whether the sale is still waiting for its card charge. It has a number, but no effect on stock or register yet. */
  isAwaitingCharge({ reference }: StoredInvoice): boolean {
    return this.awaitingCharge.has(reference);
  }

  holdUntilCharged({ reference }: StoredInvoice, count: () => void): void {
    this.awaitingCharge.set(reference, count);
  }

  /**
   * The terminals' provider has charged the card, so the waiting sale takes effect. Charges without a waiting sale,
   * such as those for debts, change nothing here.
   */
  confirmCharge(reference: string): void {
    const count = this.awaitingCharge.get(reference);
    this.awaitingCharge.delete(reference);
    count?.();
  }

  /**
   * Also finds a sale that is waiting for its card charge, so that a retry gets the same answer as the first request.
   */
  findByReference(reference: string): StoredInvoice | undefined {
    return this.invoices.find((invoice) => invoice.reference === reference);
  }

  /** Finds an invoice by its own number or by the number on the customer's receipt. */
  findByNumber(number: string): StoredInvoice | undefined {
    return this.invoices.find((invoice) => [invoice.number, invoice.printedNumber].includes(number));
  }

  add({ lines, ...fields }: InvoiceEntry): StoredInvoice {
    const invoice: StoredInvoice = {
      ...fields,
      id: this.invoices.length + 1,
      lines: lines.map((line) => ({ ...line, id: ++this.lineCount })),
    };
    this.invoices.push(invoice);
    return invoice;
  }

  /** Corrects the stored invoice when the customer's printed receipt has other numbers or another time. */
  adoptPrintedNumbers(invoice: StoredInvoice, receipt: ReceiptFacts): void {
    const holder = this.findByNumber(receipt.number);
    if (holder && holder !== invoice) invoice.printedNumber = receipt.number;
    else invoice.number = receipt.number;
    invoice.completedAt = receipt.completedAt;
    invoice.orderNumber = receipt.orderNumber ?? invoice.orderNumber;
    invoice.payments.forEach((payment, position) => {
      payment.number = receipt.paymentNumbers[position] ?? payment.number;
    });
  }

  paymentsWith(reference: string): readonly StoredPayment[] {
    return this.invoices.flatMap(({ payments }) =>
      payments.filter((payment) => payment.reference === reference),
    );
  }

  returnsOf({ id }: StoredInvoice): readonly StoredInvoice[] {
    return this.invoices.filter(({ saleId }) => saleId === id);
  }

  /** Skips the numbers that a device has used offline, so that no number is used twice. */
  reserve(kind: keyof InvoiceBook['counters'], upTo: number): void {
    this.counters[kind] = Math.max(this.counters[kind], upTo);
  }
}

/** What the customer still owes on an invoice. */
export function amountOwed({ type, totals, payments }: StoredInvoice): number {
  if (type === 'POSReturn') return 0;
  const settled = payments.map(({ amount, settledByReturns }) => amount + settledByReturns);
  return Math.max(0, round(totals.total - sum(settled)));
}
