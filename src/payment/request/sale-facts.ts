import type { SalePayment } from '../../calc/service-common/pos-invoice/sale-request';
import type { MerchantRecord } from '../../core/session/merchant-record';
import type { PrintTemplate } from '../../core/settings/print-template';
import type { Customer } from '../../offline/customers/customer';
import type { Register } from '../../registers/register-types';
import type { AssignedSalesman } from '../../sale/salesman/salesman';

/** The data that the back end needs for a sale, apart from the cart. */
export interface SaleFacts {
  readonly register: Register;
  readonly user: MerchantRecord;
  readonly templates: readonly PrintTemplate[];
  readonly customer: Customer | null;
  readonly salesman: AssignedSalesman | null;
  /** The date of supply on the invoice, such as "2030-01-31". `null` if the cashier hasn't entered a date. */
  readonly dateOfSupply: string | null;
  /** The customer's payments. The change that the customer gets back is already subtracted. */
  readonly payments: readonly SalePayment[];
  readonly change: number;
  /** The part of the total that the customer will pay later. */
  readonly missing: number;
}
