/** The exports that deal with invoices. Servers can import them alone, or together with the rest from `index.ts`. */

export {
  PosInvoiceCalculationService,
  posInvoiceCalculationService,
} from '../src/calc/service-common/pos-invoice/pos-invoice-calculation-service';
export {
  PosInvoiceService,
  posInvoiceService,
} from '../src/calc/service-common/pos-invoice/pos-invoice-service';
export {
  PosInvoiceValidationService,
  posInvoiceValidationService,
} from '../src/calc/service-common/pos-invoice/pos-invoice-validation-service';
export { PosApiService } from './api/pos-api-service';
export { PosStockService } from '../src/calc/service-common/stock/pos-stock-service';
