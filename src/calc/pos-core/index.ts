/**
 * The exports of the calculation library for other programs. The app itself imports from the individual files instead.
 */

export { commonCalculationService } from './calculation/common-calculation-service';
export { returnCartService } from './cart/return-cart-service';
export { sellCartService } from './cart/sell-cart-service';
export { InvoiceService, invoiceService } from './numbering/invoice-service';
export { OfflineStockService, offlineStockService } from './offline-stock/offline-stock-service';
export { PromotionEngineService, promotionEngineService } from './promotion/promotion-engine-service';
export { PromotionService, promotionService } from './promotion/promotion-service';
export { InvoiceSnapshotService, invoiceSnapshotService } from './snapshot/invoice-snapshot-service';

export * as CartEnums from './enums/cart-enums';
export * as CartErrors from './errors/cart-errors';
export * as CommonEnums from './enums/common-enums';
export * as CommonTypes from './enums/common-enums';
export * as CustomerTypes from './enums/customer-types';
export * as InvoiceEnums from './enums/invoice-enums';
export * as OfflinePosEnums from './enums/offline-pos-enums';
export * as QuotationErrors from './errors/quotation-errors';
export * as RegisterEnums from './enums/register-enums';

export type * as CartTypes from './cart/cart-types';
export type * as InvoiceSnapshotTypes from './snapshot/invoice-snapshot-types';
export type * as InvoiceTypes from './numbering/invoice-types';
export type * as OfflinePosTypes from './offline-stock/offline-stock-types';
export type * as PromotionTypes from './promotion/promotion-types';
export type * as QuotationEnums from './errors/quotation-errors';
export type * as QuotationTypes from './errors/quotation-errors';
export type * as RegisterTypes from './enums/register-enums';
