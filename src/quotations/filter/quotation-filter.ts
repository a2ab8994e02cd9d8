import { formatDate } from '@angular/common';
import type { DateRange } from '../../components/date-range/date-range';
import { DATE_FORMAT, DATE_FORMAT_DISPLAY } from '../../core/app-constants';
import type { Customer } from '../../offline/customers/customer';
import type { QuotationQuery } from '../quotation-service';

/** What the list is narrowed to; what is missing or empty doesn’t count. */
export interface QuotationFilter {
  /** shown in the filter; the list is asked for the name */
  readonly customer?: Customer | null;
  /** the customer’s, or what was typed when nobody has it */
  readonly customerName?: string;
  readonly createdBy?: string;
  readonly location?: { readonly id: number; readonly value: string };
  readonly expiryDate?: DateRange;
  readonly issueDate?: DateRange;
}

/** One thing that narrows the list, and the filter without it. */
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

/** "01-03-2024 - 31-03-2024", between marks that keep it from left to right in Arabic, too. */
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
