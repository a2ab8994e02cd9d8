/**
 * The entry point of this library for servers. It exports the calculations from `src/calc/`, which the app uses as
 * well, and the clients and notifiers that only servers need.
 */

export * as VelmoException from './errors/velmo-exception';
export { SlackService } from './notifiers/slack-service';
export { EmailService, type EmailOptions } from './notifiers/email-service';
export { PexoApiService } from './api/pexo-api-service';
export { CustomFieldService } from './api/custom-field-service';
export { CalculationService } from '../src/calc/pos-core/calculation/calculation-service';
export { costCalculator } from '../src/calc/service-common/cost-calculator';
export { quantityCalculator } from '../src/calc/service-common/quantity-calculator';
export { getArn, TargetType } from './get-arn';
export { SortOrder } from './api/sort-order';
export { HeaderKey, TenantIdHeader } from './api/header-key';
export { HttpStatusCode } from './api/http-status-code';
export {
  AppName,
  CacheKeyPrefixes,
  HttpMethodType,
  HttpStatusText,
  InternalService,
  InvoiceSellType,
  InvoiceStatus,
  LabelGroupIds,
} from './service-enums';
export {
  checkFiscalPeriodClash,
  convertTimePeriodToMonths,
  FiscalPeriodGainType,
  FiscalPeriodStatus,
  FiscalPeriodTimePeriod,
  filterFiscalPeriods,
  isDateInFiscalPeriodRange,
} from './fiscal-periods';
export { StockUtils } from '../src/calc/service-common/stock/stock-utils';
export * from './pos-invoice';
export * as Product from '../src/calc/service-common/product/index';
export type { AllProductVariantRequest, PagedApiRequest } from './api/paged-api-request';
export { executeWithRetry, waitFor } from './execute-with-retry';
export { VelmoApiException } from './errors/velmo-api-exception';
