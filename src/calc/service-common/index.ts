/**
 * The exports of the calculation library for back-end code. The app imports from the single files instead, because this
 * file would also load the clients for other services.
 */

export * as VelmoException from './errors/velmo-exception';
export { SlackService } from './notifiers/slack-service';
export { EmailService, type EmailOptions } from './notifiers/email-service';
export { PexoApiService } from './api/pexo-api-service';
export { CustomFieldService } from './api/custom-field-service';
export { CalculationService } from '../pos-core/calculation/calculation-service';
export { costCalculator } from './cost-calculator';
export { quantityCalculator } from './quantity-calculator';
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
export { StockUtils } from './stock/stock-utils';
export * from './pos-invoice/index';
export * as Product from './product/index';
export type { AllProductVariantRequest, PagedApiRequest } from './api/paged-api-request';
export { executeWithRetry, waitFor } from './execute-with-retry';
export { VelmoApiException } from './errors/velmo-api-exception';
