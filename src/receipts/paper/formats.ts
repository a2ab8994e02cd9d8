import type { FootPart } from './receipt-footer';
import type { FieldName, HeadPart } from './receipt-header';

/** Which parts stand on a paper, and in which order. */
export interface Format {
  readonly className: string;
  readonly head: readonly HeadPart[];
  readonly columns: readonly (readonly FieldName[])[];
  readonly foot: readonly FootPart[];
  /** Narrow paper names the currency nowhere. */
  readonly plainAmounts?: boolean;
  readonly hasSmallBarcode?: boolean;
}

const merchantFields = [
  'address',
  'vatNumber',
  'commercialNumber',
  'invoiceNumber',
  'saleInvoiceNumber',
] as const;
const customerFields = [
  'username',
  'customerName',
  'customerPhoneNumber',
  'salesman',
  'customerVatNumber',
  'customerIdentifier',
  'customerAddress',
  'customerFields',
] as const;

const a4: Format = {
  className: 'a4',
  head: ['logo', 'title'],
  columns: [
    ['place', ...merchantFields, 'invoiceDate', 'dateOfSupply', 'invoiceType', 'customFields'],
    customerFields,
  ],
  foot: ['note', 'barcode', 'store', 'comment', 'terms', 'thankYou', 'commentImage'],
};

const olderThermal: Format = {
  className: 'thermal-receipt',
  head: ['logo', 'merchant', 'time', 'orderNumber', 'title'],
  columns: [
    ['invoiceNumber', 'register', 'saleInvoiceNumber', 'dateOfSupply', 'invoiceType', 'vatNumber'],
    ['username', 'salesman', 'customerName', 'customerPhoneNumber', 'customerVatNumber', 'customerAddress'],
  ],
  foot: ['note', 'barcode', 'store', 'qrCode', 'commentImage', 'comment'],
  plainAmounts: true,
};

const newerThermal: Format = {
  className: 'thermal-receipt sectioned',
  head: ['logo', 'title', 'merchant', 'time', 'orderNumber'],
  columns: [[...merchantFields, 'dateOfSupply', 'invoiceType'], customerFields],
  foot: ['note', 'barcode', 'store', 'qrCode', 'thankYou', 'commentImage', 'comment', 'terms'],
};

export const formats: Record<'older' | 'newer', Record<'A4' | 'Thermal' | 'PaymentDevice', Format>> = {
  older: {
    A4: a4,
    Thermal: olderThermal,
    PaymentDevice: { ...olderThermal, className: 'thermal-receipt sure-margin', hasSmallBarcode: true },
  },
  newer: {
    A4: { ...a4, className: 'a4 sectioned', head: ['logo', 'title', 'orderNumber'] },
    Thermal: newerThermal,
    PaymentDevice: newerThermal,
  },
};

export const kitchenTicket: Format = {
  className: 'thermal-receipt',
  head: ['title', 'merchant', 'time', 'orderNumber'],
  columns: [
    ['invoiceNumber', 'register', 'invoiceType', 'vatNumber'],
    ['username', 'customerName'],
  ],
  foot: [],
  plainAmounts: true,
};
