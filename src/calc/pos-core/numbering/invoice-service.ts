import { addNumberPadding } from './add-number-padding';
import { generateShortHash } from './generate-short-hash';
import type { DocumentNumberRequest } from './invoice-types';

export class InvoiceService {
  /**
   * Returns the full number of an invoice, such as "S20240306-15". The number of an offline invoice also has a random
   * part, as in "S20240306-5E812A-16".
   */
  getInvoiceNumber(request: DocumentNumberRequest & { invoiceNumber: number }): string {
    const prefix = request.isReturn ? 'R' : 'S';
    const origin = request.isOffline ? [randomOrigin(request)] : [];
    return [prefix + datePart(request), ...origin, request.invoiceNumber].join('-');
  }

  /**
   * Returns the full number of a payment, such as "PayS20240306-41". The number of an offline payment also has the IDs
   * of the stock location and the register, as in "PayS20240306-12-3-41".
   */
  getPaymentNumber(request: DocumentNumberRequest & { paymentNumber: number }): string {
    const prefix = request.isReturn ? 'PayR' : 'PayS';
    const origin = request.isOffline ? [request.stockLocationId, request.registerId ?? 0] : [];
    return [prefix + datePart(request), ...origin, request.paymentNumber].join('-');
  }
}

export const invoiceService = new InvoiceService();

/**
 * Returns a random part for the number of an offline invoice. Offline devices count their invoices separately, so two
 * devices could create the same number without this part.
 */
function randomOrigin({ stockLocationId, registerId }: DocumentNumberRequest): string {
  return generateShortHash(`${stockLocationId}-${registerId ?? 0}-${crypto.randomUUID()}`).toUpperCase();
}

function datePart({ completionDate, timezone }: DocumentNumberRequest): string {
  const calendar = timezone ? getCalendar(timezone) : undefined;
  const { year, month, day } = calendar ? readDate(calendar, completionDate) : deviceDate(completionDate);
  return `${year}${addNumberPadding(month)}${addNumberPadding(day)}`;
}

/** A cache of the date formatters by time zone, because creating a formatter is slow. */
const calendars = new Map<string, Intl.DateTimeFormat | undefined>();

/**
 * Returns the date formatter for a time zone, or `undefined` if the device doesn't know the time zone. In that case,
 * invoice numbers contain the date in the device's own time zone.
 */
function getCalendar(timeZone: string): Intl.DateTimeFormat | undefined {
  if (!calendars.has(timeZone)) calendars.set(timeZone, makeCalendar(timeZone));
  return calendars.get(timeZone);
}

function makeCalendar(timeZone: string): Intl.DateTimeFormat | undefined {
  try {
    return new Intl.DateTimeFormat('en-US', {
      timeZone,
      calendar: 'gregory',
      numberingSystem: 'latn',
      year: 'numeric',
      month: 'numeric',
      day: 'numeric',
    });
  } catch {
    return undefined;
  }
}

type CalendarDate = Record<'year' | 'month' | 'day', number>;

function readDate(calendar: Intl.DateTimeFormat, instant: Date): CalendarDate {
  const parts = calendar.formatToParts(instant);
  const read = (type: Intl.DateTimeFormatPartTypes) =>
    Number(parts.find((part) => part.type === type)?.value);
  return { year: read('year'), month: read('month'), day: read('day') };
}

function deviceDate(instant: Date): CalendarDate {
  return { year: instant.getFullYear(), month: instant.getMonth() + 1, day: instant.getDate() };
}
