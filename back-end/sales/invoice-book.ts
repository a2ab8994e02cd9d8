import type { InvoiceSnapshot } from '../../src/calc/pos-core/snapshot/invoice-snapshot-types';
import type { CustomerRow, TaxCategory } from '../../src/calc/service-common/pos-invoice/customer-invoice';
import { round, sum } from '../amounts';
import type { customerRecord } from '../customers/customer-record';

/**
 * One sale or return, whichever family of calls made it. What changes later is who paid what; everything
 * else stays as it was sold, whatever happens to the goods. Amounts of a return are negative.
 */
export interface StoredInvoice {
  readonly id: number;
  readonly type: 'POSSale' | 'POSReturn';
  /** The sale that a return takes back. */
  readonly saleId?: number;
  /** The device's own id for it: sent again, it is the same invoice. */
  readonly reference: string;
  /** Ends in "-" and the counter. */
  number: string;
  /** On the customer's receipt, where that isn't the number. */
  printedNumber?: string;
  orderNumber: number | undefined;
  /** When it was made, at the till. */
  completedAt: Date;
  readonly isOfflineFirst: boolean;

  readonly registerId: number;
  readonly shiftId: number | null;
  readonly locationId: number;
  readonly userId: number;
  readonly salesman: { readonly id: number; readonly name: string } | undefined;
  readonly customer: SoldTo | undefined;

  /** Whether prices, the invoice discount among them, include tax. */
  readonly taxation: string;
  readonly sellType: string;
  readonly discount: { readonly type: string | undefined; readonly amount: number };
  readonly promotionGroups: readonly unknown[];
  readonly lines: readonly StoredLine[];
  readonly totals: InvoiceTotals;
  /** Each tax with what it was taken of. */
  readonly taxes: readonly TaxCategory[];

  readonly payments: StoredPayment[];
  /** Change given back. */
  readonly change: number;

  /** Of the online order that was picked up with it. */
  readonly orderReference?: string;
  readonly notes: string;
  readonly supplyDate: string | undefined;
  /** JSON text of the receipt's settings at the time of the sale. */
  readonly receiptSettings: string;
  /** Made before receipts had templates: `receiptSettings` is then a list. */
  readonly isFromBeforeTemplates?: boolean;
  /** The receipt itself, of sales made with the newer family. */
  snapshot?: InvoiceSnapshot;
}

export type StoredLine = CustomerRow & {
  readonly id: number;
  /** On returns: the line that it takes back. */
  readonly soldLineId?: number;
  /** What one unit cost the merchant, with its extras and without tax. */
  readonly unitCost: number;
};

/** What stands on a receipt beside the goods. */
export interface ReceiptFacts {
  /** Made without the back end. */
  readonly isFromDevice: boolean;
  readonly number: string;
  /** What the customer's receipt says, when another sale had that number already. */
  readonly printedNumber?: string;
  readonly paymentNumbers: readonly string[];
  readonly orderNumber?: number;
  readonly completedAt: Date;
  /** JSON text of the template's settings. */
  readonly settings: string;
}

type CustomerRecord = ReturnType<typeof customerRecord>;
/** The customer at the time of the sale; only the id when the record is gone. */
export type SoldTo = Pick<CustomerRecord, 'id'> & Partial<CustomerRecord>;

/** An invoice before it has its ids. */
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
  /** What is to pay. */
  readonly total: number;
}

/** Money taken, or paid back on a return. */
export interface StoredPayment {
  number: string;
  readonly method: { readonly id?: number; readonly name: string; readonly type?: string };
  readonly amount: number;
  /** What was open after it. */
  readonly openAfter: number;
  readonly paidAt: Date;
  /** The part of the open amount that returns have settled since. */
  settledByReturns: number;
  /** The device's own id for a payment that came after the sale: sent again, it is the same one. */
  readonly reference?: string;
  /* Of a payment at a card terminal. */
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
  /** The last number given out, of each kind. */
  readonly counters = { sale: 0, return: 0, payment: 0, order: 0 };
  private readonly invoices: StoredInvoice[] = [];
  /** Sales that a phone's terminal has yet to charge, by their reference, and what makes each of them count. */
  private readonly attempts = new Map<string, () => void>();
  private lineCount = 0;

  /** All that the book says, to go on from there in another one. */
  copy(): BookContent {
    return structuredClone({ counters: this.counters, invoices: this.invoices });
  }

  open({ counters, invoices }: BookContent): void {
    Object.assign(this.counters, counters);
    this.invoices.splice(0, Infinity, ...invoices);
    this.lineCount = Math.max(0, ...invoices.flatMap(({ lines }) => lines.map(({ id }) => id)));
  }

  /** Those that count, in the order in which they arrived. */
  all(): readonly StoredInvoice[] {
    return this.invoices.filter((invoice) => !this.isAttempt(invoice));
  }

  get(id: number): StoredInvoice | undefined {
    const invoice = this.invoices[id - 1];
    return invoice && !this.isAttempt(invoice) ? invoice : undefined;
  }

  /** Not charged yet: it has its number, and no effect. */
  isAttempt({ reference }: StoredInvoice): boolean {
    return this.attempts.has(reference);
  }

  holdUntilCharged({ reference }: StoredInvoice, count: () => void): void {
    this.attempts.set(reference, count);
  }

  /** The terminals' provider has the money. Charges for anything but a new sale change nothing here. */
  confirmCharge(reference: string): void {
    const count = this.attempts.get(reference);
    this.attempts.delete(reference);
    count?.();
  }

  /** Also an attempt: it keeps its answer. */
  findByReference(reference: string): StoredInvoice | undefined {
    return this.invoices.find((invoice) => invoice.reference === reference);
  }

  /** Also by the number that stands on a receipt. */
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

  /** The customer holds another receipt than the one that was stored. */
  reprint(invoice: StoredInvoice, receipt: ReceiptFacts): void {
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

  /** A number that a device gave out by itself is never given out again. */
  reserve(kind: keyof InvoiceBook['counters'], upTo: number): void {
    this.counters[kind] = Math.max(this.counters[kind], upTo);
  }
}

/** What the customer still owes on an invoice. */
export function openAmount({ type, totals, payments }: StoredInvoice): number {
  if (type === 'POSReturn') return 0;
  const settled = payments.map(({ amount, settledByReturns }) => amount + settledByReturns);
  return Math.max(0, round(totals.total - sum(settled)));
}
