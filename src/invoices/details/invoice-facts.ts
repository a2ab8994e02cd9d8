import { formatDate } from '@angular/common';
import { DATE_FORMAT_DISPLAY } from '../../core/app-constants';
import { parseJson } from '../../core/storage/parse-json';
import type { LegacyPosInvoice } from '../../receipts/record/legacy-pos-invoice';
import type { Register } from '../../registers/register-types';
import type { RebornInvoice } from '../reborn-invoice';

/** The details of a past sale. The cashier can look at them while returning products. */
export interface InvoiceFacts {
  readonly number: number | string;
  /** The day of the sale in the device's time zone, formatted for the screen. */
  readonly date: string;
  readonly time: string;
  /** The untranslated names of the payment methods. Each name is also the key of its translation. */
  readonly paymentMethods: readonly string[];
  readonly paymentTypes: readonly string[];
  readonly registerName: string;
  readonly locationName: string;
  readonly userName: string;
  readonly notes: string;
}

/**
 * Collects the details of a sale. `register` is the register at which the sale was made. It is only needed for a
 * `RebornInvoice`, because a `LegacyPosInvoice` contains its register.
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
    date: formatDate(soldAt, DATE_FORMAT_DISPLAY, 'en-US'),
    time: formatDate(soldAt, 'HH:mm', 'en-US'),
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
