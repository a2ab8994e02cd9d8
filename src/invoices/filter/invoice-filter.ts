import { formatDate } from '@angular/common';
import { DATE_FORMAT_DISPLAY } from '../../core/app-constants';
import { toWesternDigits } from '../../core/text/to-western-digits';
import type { Customer } from '../../offline/customers/customer';
import type { InvoiceQuery, PaymentMethodRecord } from '../invoice-http-service';

/** The filters of the invoice list. If a field is an empty string or `null`, the list isn't filtered by it. */
export interface InvoiceFilter {
  /** The day on which the invoices were created, such as "2024-03-05". */
  readonly date: string;
  readonly productName: string;
  readonly customer: Customer | null;
  readonly serialNumber: string;
  readonly invoiceNumber: string;
  /**
   * The merchant's payment methods, each with a tick box in the filter. If any are ticked (`isChecked`), the invoice
   * list shows only invoices that were paid with the ticked methods. This field is empty until the cashier first
   * applies a filter; until then, the filter dialog loads the payment methods itself.
   */
  readonly payments: readonly PaymentMethodChoice[];
}

export interface PaymentMethodChoice extends PaymentMethodRecord {
  readonly isChecked: boolean;
}

export const noFilter: InvoiceFilter = {
  date: '',
  productName: '',
  customer: null,
  serialNumber: '',
  invoiceNumber: '',
  payments: [],
};

/**
 * A chip above the invoice list. It shows one active filter. `rest` contains the filters that stay active when the
 * cashier removes this chip.
 */
export interface FilterChip {
  readonly text: string;
  readonly rest: InvoiceFilter;
}

export function chipsOf(filter: InvoiceFilter): readonly FilterChip[] {
  const { date, productName, customer, serialNumber, invoiceNumber, payments } = filter;
  const chips: readonly FilterChip[] = [
    { text: date && formatDate(date, DATE_FORMAT_DISPLAY, 'en-US'), rest: { ...filter, date: '' } },
    { text: productName, rest: { ...filter, productName: '' } },
    { text: customer?.name ?? '', rest: { ...filter, customer: null } },
    { text: serialNumber, rest: { ...filter, serialNumber: '' } },
    { text: invoiceNumber, rest: { ...filter, invoiceNumber: '' } },
    ...payments
      .filter(({ isChecked }) => isChecked)
      .map(({ id, name }) => ({
        text: name,
        rest: { ...filter, payments: withMethodChosen(payments, id, false) },
      })),
  ];
  return chips.filter(({ text }) => text !== '');
}

/**
 * Returns a filter that matches all invoices. The payment methods are unticked, but stay in the filter, so that the
 * filter dialog doesn't have to load them again.
 */
export function clearFilter({ payments }: InvoiceFilter): InvoiceFilter {
  return { ...noFilter, payments: payments.map((method) => ({ ...method, isChecked: false })) };
}

export function withMethodChosen(
  payments: readonly PaymentMethodChoice[],
  id: number,
  isChecked: boolean,
): readonly PaymentMethodChoice[] {
  return payments.map((method) => (method.id === id ? { ...method, isChecked } : method));
}

export function queryOf(filter: InvoiceFilter): InvoiceQuery {
  const ticked = filter.payments.filter(({ isChecked }) => isChecked);
  return {
    invoiceNumber: toWesternDigits(filter.invoiceNumber),
    customer: filter.customer?.name ?? '',
    searchVariant: filter.productName,
    serialNumber: toWesternDigits(filter.serialNumber),
    ...(filter.date && { fromDate: midnight(filter.date), toDate: midnight(filter.date, 1) }),
    // Choosing all payment methods gives the same invoices as choosing none, so leave this filter out.
    payment: ticked.length === filter.payments.length ? '' : ticked.map(({ id }) => id).join('|'),
  };
}

/**
 * Returns the time at which a day begins in the device's time zone, as a UTC string. In Riyadh, for example, 5 March
 * 2024 begins at "Mon, 04 Mar 2024 21:00:00 GMT".
 */
function midnight(date: string, daysLater = 0): string {
  const [year = 0, month = 1, day = 1] = date.split('-').map(Number);
  return new Date(year, month - 1, day + daysLater).toUTCString();
}
