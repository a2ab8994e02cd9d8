import { formatDate } from '@angular/common';
import { DATE_FORMAT_DISPLAY } from '../../core/app-constants';
import { parseJson } from '../../core/storage/parse-json';
import type { LegacyPosInvoice } from '../../receipts/record/legacy-pos-invoice';
import type { Register } from '../../registers/register-types';
import type { RebornInvoice } from '../reborn-invoice';

/** The details of a past sale that the cashier sees before a return. */
export interface InvoiceFacts {
  readonly number: number | string;
  /** The date of the sale. Both `date` and `time` are in UTC. */
  readonly date: string;
  readonly time: string;
  /** The names of the payment methods, which are also their translation keys. */
  readonly paymentMethods: readonly string[];
  readonly paymentTypes: readonly string[];
  readonly registerName: string;
  readonly locationName: string;
  readonly userName: string;
  readonly notes: string;
}

/**
 * Collects the details of a sale. `register` is the register that made the sale. It is only needed for the newer API
 * family, because older invoices contain their register.
 */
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
