import { formatDate } from '@angular/common';
import { DATE_FORMAT_DISPLAY } from '../../core/app-constants';
import { parseJson } from '../../core/storage/parse-json';
import type { Register } from '../../registers/register-types';
import type { LegacyPosInvoice } from '../../receipts/record/legacy-pos-invoice';
import type { RebornInvoice } from '../reborn-invoice';

/** What a cashier wants to know of a sale before taking it back. */
export interface InvoiceFacts {
  readonly number: number | string;
  /** in UTC, as is the time */
  readonly date: string;
  readonly time: string;
  /** translation keys */
  readonly paymentMethods: readonly string[];
  readonly paymentTypes: readonly string[];
  readonly registerName: string;
  readonly locationName: string;
  readonly userName: string;
  readonly notes: string;
}

/** `register` is the sale’s; older invoices bring their own. */
export function invoiceFacts(
  invoice: LegacyPosInvoice | RebornInvoice,
  register: Partial<Register> | undefined,
): InvoiceFacts {
  const facts = 'PayableInvoice' in invoice ? olderFacts(invoice) : newerFacts(invoice, register);
  const { soldAt, soldOn, ...texts } = facts;
  return {
    ...texts,
    number: invoice.invoiceNumber,
    date: formatDate(soldAt, DATE_FORMAT_DISPLAY, 'en-US', 'UTC'),
    time: formatDate(soldAt, 'HH:mm', 'en-US', 'UTC'),
    registerName: soldOn?.name ?? '',
    locationName: soldOn?.StockLocation?.name ?? '',
    notes: invoice.notes || '-',
  };
}

function olderFacts({ PayableInvoice: payable, registerJson, userName, createdAt }: LegacyPosInvoice) {
  const paymentMethods = payable.paymentMethod ? payable.paymentMethod.split(', ') : [];
  const types = (payable.payableInvoices ?? []).map(({ Payment }) => Payment.paymentMethod);
  return {
    soldAt: payable.createdAt ?? createdAt,
    soldOn: parseJson<Partial<Register>>(registerJson ?? null),
    paymentMethods,
    paymentTypes: types.length > 0 ? types : paymentMethods,
    userName: userName ?? '',
  };
}

function newerFacts(
  { invoicePayments, createdAt, meta }: RebornInvoice,
  register: Partial<Register> | undefined,
) {
  return {
    soldAt: createdAt,
    soldOn: register,
    paymentMethods: invoicePayments.map(({ paymentMethodName }) => paymentMethodName),
    paymentTypes: invoicePayments.map(({ paymentMethodType }) => paymentMethodType),
    userName: meta.userName ?? '',
  };
}
