import type { InvoiceSnapshot } from '../../src/calc/pos-core/snapshot/invoice-snapshot-types';
import type { CustomerRow, TaxCategory } from '../../src/calc/service-common/pos-invoice/customer-invoice';
import { round, sum } from '../amounts';
import type { customerRecord } from '../customers/customer-record';

/**
 * A sale or a return. Each line keeps the data that the product had at the time of the sale, even if the product is
 * changed or deleted later. Amounts of a return are negative.
 */
export interface StoredInvoice {
  readonly id: number;
  readonly type: 'POSSale' | 'POSReturn';
  /** Only for returns: the ID of the sale whose products were returned. */
  readonly saleId?: number;
  /**
   * The ID that the device gave the invoice. If an invoice with the same reference is already stored, the request is a
   * retry and creates no new invoice.
   */
  readonly reference: string;
  /** The invoice number, such as "S20270102-148". The part after the last hyphen is a counter. */
  number: string;
  /**
   * The number on the receipt, if it differs from `number`. Two devices that are offline may print the same number on
   * their receipts. The back end then stores one of the two sales under a new `number`.
   */
  printedNumber?: string;
  orderNumber: number | undefined;
  /** The time of the sale or return. For sales made offline, this is the time on the device's clock. */
  completedAt: Date;
  readonly isOfflineFirst: boolean;

  readonly registerId: number;
  readonly shiftId: number | null;
  readonly locationId: number;
  readonly userId: number;
  readonly salesman: { readonly id: number; readonly name: string } | undefined;
  readonly customer: SoldTo | undefined;

  /** "Inclusive" if the prices and the invoice discount include tax, otherwise "Exclusive". */
  readonly taxation: string;
  readonly sellType: string;
  readonly discount: { readonly type: string | undefined; readonly amount: number };
  readonly promotionGroups: readonly unknown[];
  readonly lines: readonly StoredLine[];
  readonly totals: InvoiceTotals;
  /** The taxes, each with the amount on which the tax was charged. */
  readonly taxes: readonly TaxCategory[];

  readonly payments: StoredPayment[];
  /** The change that the customer got back. */
  readonly change: number;

  /** If the customer came to pick up an online order, the reference of that order. */
  readonly orderReference?: string;
  readonly notes: string;
  readonly supplyDate: string | undefined;
  /** The settings with which the receipt was printed, as JSON. */
  readonly receiptSettings: string;
  /**
   * `true` for old sales that were made before the app had receipt templates. Their `receiptSettings` contain a list
   * instead of an object.
   */
  readonly isFromBeforeTemplates?: boolean;
  /**
   * The content of the receipt, as the newer API sends it to the app. `undefined` if the sale was made through the
   * older API.
   */
  snapshot?: InvoiceSnapshot;
}

export type StoredLine = CustomerRow & {
  readonly id: number;
  /** Only for returns: the ID of the same line in the original sale. */
  readonly soldLineId?: number;
  /** What the merchant paid for one unit and its extras, without tax. */
  readonly unitCost: number;
};

export interface ReceiptFacts {
  /** Whether the sale was made offline. If so, the device has assigned the invoice and payment numbers itself. */
  readonly isFromDevice: boolean;
  readonly number: string;
  /**
   * The number on the receipt, if it differs from `number`. Two devices that are offline may print the same number on
   * their receipts. One of these sales then gets an unused `number`.
   */
  readonly printedNumber?: string;
  readonly paymentNumbers: readonly string[];
  readonly orderNumber?: number;
  readonly completedAt: Date;
  /** The settings of the receipt template, as JSON. */
  readonly settings: string;
}

type CustomerRecord = ReturnType<typeof customerRecord>;
/** The customer's data at the time of the sale. If the customer had already been deleted, only the ID is known. */
export type SoldTo = Pick<CustomerRecord, 'id'> & Partial<CustomerRecord>;

/** An invoice that has not been stored yet, so it and its lines have no IDs. */
export type InvoiceEntry = Omit<StoredInvoice, 'id' | 'lines'> & {
  readonly lines: readonly Omit<StoredLine, 'id'>[];
};

export interface InvoiceTotals {
  /** The sum of all prices without tax, before promotions and discounts. */
  readonly subtotal: number;
  readonly promotions: number;
  readonly discounts: number;
  readonly withoutTax: number;
  readonly tax: number;
  /** The amount to pay, including tax. */
  readonly total: number;
}

/** A customer's payment or, for a return, a refund to the customer. */
export interface StoredPayment {
  number: string;
  readonly method: { readonly id?: number; readonly name: string; readonly type?: string };
  readonly amount: number;
  /** The part of this invoice that the customer still owed after this payment. */
  readonly owedAfter: number;
  paidAt: Date;
  /**
   * The amount by which returns have lowered the customer's debt for the sale. The whole amount is stored in the first
   * payment of the sale. In all other payments, this field is 0.
   */
  settledByReturns: number;
  /**
   * The ID that the device gave this payment, so that a retried request doesn't add the payment twice. Only set for
   * payments that the customer makes after the sale, to pay off a debt.
   */
  readonly reference?: string;
  /* The next three fields are only set if a phone served as the card terminal for this payment. */
  readonly transactionId?: string;
  readonly receiptId?: string;
  readonly terminalId?: string;
}

export interface BookContent {
  readonly counters: InvoiceBook['counters'];
  readonly invoices: readonly StoredInvoice[];
}

/** Stores all invoices of a merchant, and the counters for the next invoice, payment and order numbers. */
export class InvoiceBook {
  readonly counters = { sale: 0, return: 0, payment: 0, order: 0 };
  private readonly invoices: StoredInvoice[] = [];
  /**
   * Contains a function for each sale that is waiting for the customer's card to be charged. After the charge, this
   * function lowers the stock and adds the payments to the shift. The key is the sale's reference.
   */
  private readonly awaitingCharge = new Map<string, () => void>();
  private lineCount = 0;

  /** Returns a copy of all invoices and counters, so that tests can reset the demo data quickly. */
  copy(): BookContent {
    return structuredClone({ counters: this.counters, invoices: this.invoices });
  }

  load({ counters, invoices }: BookContent): void {
    Object.assign(this.counters, counters);
    this.invoices.splice(0, Infinity, ...invoices);
    this.lineCount = Math.max(0, ...invoices.flatMap(({ lines }) => lines.map(({ id }) => id)));
  }

  /**
   * Returns all invoices in the order in which they were stored. Sales for which the customer's card hasn't been
   * charged yet are left out.
   */
  all(): readonly StoredInvoice[] {
    return this.invoices.filter((invoice) => !this.isAwaitingCharge(invoice));
  }

  get(id: number): StoredInvoice | undefined {
    const invoice = this.invoices[id - 1];
    return invoice && !this.isAwaitingCharge(invoice) ? invoice : undefined;
  }

  /**
   * Whether the cashier's phone still has to charge the customer's card for this sale. Until then, the sale has a
   * number, but changes neither the stock nor the shift.
   */
  isAwaitingCharge({ reference }: StoredInvoice): boolean {
    return this.awaitingCharge.has(reference);
  }

  holdUntilCharged({ reference }: StoredInvoice, count: () => void): void {
    this.awaitingCharge.set(reference, count);
  }

  /**
   * Completes a new sale after the customer's card was charged: lowers the stock and adds the payments to the shift.
   * Does nothing if the charge was for something else, such as an earlier debt.
   */
  confirmCharge(reference: string): void {
    const count = this.awaitingCharge.get(reference);
    this.awaitingCharge.delete(reference);
    count?.();
  }

  /**
   * Finds an invoice by the ID that the device gave it. If the device sends a sale twice, the back end finds the first
   * invoice and sends the same response again, instead of recording a second sale. This also works while the card
   * payment is still pending.
   */
  findByReference(reference: string): StoredInvoice | undefined {
    return this.invoices.find((invoice) => invoice.reference === reference);
  }

  /**
   * Finds an invoice by its current number or by the number on its printed receipt. The two differ if two offline
   * devices printed the same number: the back end then renumbers one of the invoices, but its receipt still shows the
   * old number.
   */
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

  /**
   * Stores the numbers and the time from the customer's receipt. This is needed if the response to a sale got lost,
   * because the device then prints a receipt with its own numbers.
   */
  adoptPrintedNumbers(invoice: StoredInvoice, receipt: ReceiptFacts): void {
    const holder = this.findByNumber(receipt.number);
    if (holder && holder !== invoice) invoice.printedNumber = receipt.number;
    else invoice.number = receipt.number;
    invoice.payments.forEach((payment, position) => {
      payment.number = receipt.paymentNumbers[position] ?? payment.number;
      // For payments that were made together with the sale, use the time printed on the receipt. Payments that the
      // customer made later keep their own time.
      if (payment.paidAt.getTime() === invoice.completedAt.getTime()) payment.paidAt = receipt.completedAt;
    });
    invoice.completedAt = receipt.completedAt;
    invoice.orderNumber = receipt.orderNumber ?? invoice.orderNumber;
  }

  paymentsWith(reference: string): readonly StoredPayment[] {
    return this.invoices.flatMap(({ payments }) =>
      payments.filter((payment) => payment.reference === reference),
    );
  }

  returnsOf({ id }: StoredInvoice): readonly StoredInvoice[] {
    return this.invoices.filter(({ saleId }) => saleId === id);
  }

  /** Makes sure that the next number is higher than `upTo`, because a device has already used `upTo` offline. */
  reserve(kind: keyof InvoiceBook['counters'], upTo: number): void {
    this.counters[kind] = Math.max(this.counters[kind], upTo);
  }
}

export function amountOwed({ type, totals, payments }: StoredInvoice): number {
  if (type === 'POSReturn') return 0;
  const settled = payments.map(({ amount, settledByReturns }) => amount + settledByReturns);
  return Math.max(0, round(totals.total - sum(settled)));
}
