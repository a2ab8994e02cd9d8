import { refuse } from '../http/request';
import type { StoredInvoice } from '../sales/invoice-book';

/** The query parameters of a request for a list of invoices. Missing and empty parameters are ignored. */
type Query = Readonly<Record<string, string | undefined>>;
type Test = (invoice: StoredInvoice) => boolean;

/**
 * Finds the invoices that match the filters of a request, newest first. Requests of the older and the newer API both
 * work: two filters have a different name in each API, and `filters` contains both names.
 */
export function findInvoices(invoices: readonly StoredInvoice[], query: Query): StoredInvoice[] {
  const tests = Object.entries(filters).flatMap(([name, filter]) => {
    const value = query[name]?.trim();
    return value ? filter(value) : [];
  });
  return invoices
    .filter((invoice) => tests.every((passes) => passes(invoice)))
    .sort((a, b) => b.completedAt.getTime() - a.completedAt.getTime() || b.id - a.id);
}

const filters: Readonly<Record<string, (value: string) => Test>> = {
  invoiceNumber: (text) => (invoice) => contains([invoice.number, invoice.printedNumber], text),
  customer: (text) => (invoice) => contains([invoice.customer?.name], text),
  searchVariant: (text) => (invoice) => contains(namesIn(invoice), text),
  serialNumber: (text) => (invoice) => contains(tracksIn(invoice), text),
  fromDate: (text) => since(timeOf(text)),
  toDate: (text) => not(since(timeOf(text))),
  payment: (ids) => paidWith(ids.split('|')),
  paymentIds: (ids) => paidWith(ids.split('|')),
  locationIds: (ids) => (invoice) => ids.split(',').includes(String(invoice.locationId)),
  sellType: kindOf,
  type: kindOf,
};

function kindOf(kind: string): Test {
  if (kind === 'all') return () => true;
  const type = kind === 'RETURN' || kind === 'POSReturn' ? 'POSReturn' : 'POSSale';
  return (invoice) => invoice.type === type;
}

function paidWith(ids: readonly string[]): Test {
  return ({ payments }) => payments.some(({ method }) => ids.includes(String(method.id)));
}

function since(start: number): Test {
  return ({ completedAt }) => completedAt.getTime() >= start;
}

function not(test: Test): Test {
  return (invoice) => !test(invoice);
}

function timeOf(text: string): number {
  const time = Date.parse(text);
  return Number.isNaN(time) ? refuse(400, `'${text}' is not a valid time.`) : time;
}

function contains(texts: readonly (string | null | undefined)[], part: string): boolean {
  return texts.some((text) => text?.toLowerCase().includes(part.toLowerCase()));
}

function namesIn({ lines }: StoredInvoice): string[] {
  return lines.map(({ name }) => name);
}

function tracksIn({ lines }: StoredInvoice): string[] {
  return lines.flatMap(({ VariantToInvoiceTracks: tracks }) => tracks.map(({ trackNo }) => trackNo));
}
