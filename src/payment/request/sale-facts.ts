import type { SalePayment } from '../../calc/service-common/pos-invoice/sale-request';
import type { MerchantRecord } from '../../core/session/merchant-record';
import type { Customer } from '../../offline/customers/customer';
import type { PrintTemplate } from '../../core/settings/print-template';
import type { Register } from '../../registers/register-types';
import type { AssignedSalesman } from '../../sale/salesman/salesman';

/** What the back end wants to know of a sale besides its cart. */
export interface SaleFacts {
  readonly register: Register;
  readonly user: MerchantRecord;
  readonly templates: readonly PrintTemplate[];
  readonly customer: Customer | null;
  readonly salesman: AssignedSalesman | null;
  /** "yyyy-MM-dd" */
  readonly dateOfSupply: string | null;
  /** what stays in the shop: without the change */
  readonly payments: readonly SalePayment[];
  readonly change: number;
}
