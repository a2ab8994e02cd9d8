import type { PrintLayoutType } from '../../core/app-constants';
import type { LatinFont } from './receipt-fonts';
import type { FootPart } from './receipt-footer';
import type { FieldName, HeadPart } from './receipt-header';

/** Describes a receipt for one kind of paper, such as A4 or a narrow roll: its style, its parts and their order. */
export interface Format {
  readonly className: string;
  readonly latinFont: LatinFont;
  readonly head: readonly HeadPart[];
  readonly columns: readonly (readonly FieldName[])[];
  readonly foot: readonly FootPart[];
  /**
   * Whether the paper is wide enough for a tax column and for two columns with totals: one with tax and one without
   * tax. On narrow paper, the tax is printed below the product's name, and both totals share one column.
   */
  readonly isWide?: boolean;
  /** Whether amounts are printed without a currency, to save space on narrow paper. */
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
  latinFont: 'Montserrat',
  head: ['logo', 'title'],
  columns: [
    ['place', ...merchantFields, 'invoiceDate', 'dateOfSupply', 'invoiceType', 'customFields'],
    customerFields,
    ['qrCode'],
  ],
  foot: ['note', 'barcode', 'store', 'comment', 'terms', 'thankYou', 'commentImage'],
  isWide: true,
};

const olderThermal: Format = {
  className: 'thermal-receipt',
  latinFont: 'Open Sans',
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
  latinFont: 'Open Sans',
  head: ['logo', 'title', 'merchant', 'time', 'orderNumber'],
  columns: [[...merchantFields, 'dateOfSupply', 'invoiceType'], customerFields],
  foot: ['note', 'barcode', 'store', 'qrCode', 'thankYou', 'commentImage', 'comment', 'terms'],
};

export const formats: Record<'older' | 'newer', Record<PrintLayoutType | 'PaymentDevice', Format>> = {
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
  latinFont: 'Open Sans',
  head: ['title', 'merchant', 'time', 'orderNumber'],
  columns: [
    ['invoiceNumber', 'register', 'invoiceType', 'vatNumber'],
    ['username', 'customerName'],
  ],
  foot: [],
  plainAmounts: true,
};
