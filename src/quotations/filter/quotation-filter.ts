import { formatDate } from '@angular/common';
import type { DateRange } from '../../components/date-range/date-range';
import { DATE_FORMAT, DATE_FORMAT_DISPLAY } from '../../core/app-constants';
import type { Customer } from '../../offline/customers/customer';
import type { QuotationQuery } from '../quotation-service';

/** The conditions by which the list of quotations is filtered. Missing and empty conditions are ignored. */
export interface QuotationFilter {
  /** The selected customer. Only the filter dialog needs this field, because the back end filters by `customerName`. */
  readonly customer?: Customer | null;
  /** The name of the selected customer, or the typed text if no customer was found. */
  readonly customerName?: string;
  readonly createdBy?: string;
  readonly location?: { readonly id: number; readonly value: string };
  readonly expiryDate?: DateRange;
  readonly issueDate?: DateRange;
}

/**
 * An active condition of the filter, which the list shows as a chip. `rest` is the filter without this condition. When
 * the user removes the chip, `rest` becomes the new filter.
 */
export interface QuotationChip {
  readonly text: string;
  readonly rest: QuotationFilter;
}

export function chipsOf(filter: QuotationFilter): readonly QuotationChip[] {
  const { customerName, createdBy, location, expiryDate, issueDate } = filter;
  const chips: readonly QuotationChip[] = [
    { text: customerName ?? '', rest: { ...filter, customerName: undefined, customer: null } },
    { text: createdBy ?? '', rest: { ...filter, createdBy: undefined } },
    { text: location?.value ?? '', rest: { ...filter, location: undefined } },
    { text: rangeText(expiryDate), rest: { ...filter, expiryDate: undefined } },
    { text: rangeText(issueDate), rest: { ...filter, issueDate: undefined } },
  ];
  return chips.filter(({ text }) => text !== '');
}

/**
 * Returns a range such as "01-03-2024 - 31-03-2024". Invisible control characters make sure that the range is shown
 * from left to right in Arabic text.
 */
export function rangeText(range: DateRange | undefined): string {
  return range
    ? `\u2066${day(range.from, DATE_FORMAT_DISPLAY)} - ${day(range.to, DATE_FORMAT_DISPLAY)}\u2069`
    : '';
}

export function queryOf(filter: QuotationFilter): QuotationQuery {
  const { customerName, createdBy, location, expiryDate, issueDate } = filter;
  return {
    customerName,
    createdBy,
    location: location?.id,
    expiryDateFromDate: expiryDate && day(expiryDate.from),
    expiryDateToDate: expiryDate && day(expiryDate.to),
    issueDateFromDate: issueDate && day(issueDate.from),
    issueDateToDate: issueDate && day(issueDate.to),
  };
}

function day(date: Date, format = DATE_FORMAT): string {
  return formatDate(date, format, 'en-US');
}
