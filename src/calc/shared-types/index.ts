export * as InvoiceSnapshotTypes from './invoice-snapshot-types';
export * as PosInvoiceTypes from './pos-invoice-types';
export * as ProductEnums from './product-enums';
export { TrackTypeConstant, WeightedVariantUnitConstant } from './product-enums';
export * as StockLocationTypes from './stock-location';
export { TaxTypeConstant } from './tax-type-constant';

export type * as InvoiceSnapshotEnums from './invoice-snapshot-types';
export type * as PosInvoiceEnums from './tax-type-constant';
export type * as ProductTypes from './product-enums';
