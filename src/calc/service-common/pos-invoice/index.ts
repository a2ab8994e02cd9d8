/** The exports of the library for invoices. */

export {
  PosInvoiceCalculationService,
  posInvoiceCalculationService,
} from './pos-invoice-calculation-service';
export { PosInvoiceService, posInvoiceService } from './pos-invoice-service';
export { PosInvoiceValidationService, posInvoiceValidationService } from './pos-invoice-validation-service';
export { PosApiService } from '../api/pos-api-service';
export { PosStockService } from '../stock/pos-stock-service';
