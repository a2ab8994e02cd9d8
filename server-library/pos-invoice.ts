/** The part of the library for invoices. Servers can import only this part, or the whole library from `index.ts`. */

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
