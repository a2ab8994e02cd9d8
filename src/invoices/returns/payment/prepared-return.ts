import type { Register } from '../../../registers/register-types';
import type { Refund } from '../refund/refund';
import type { ReturnedUnits } from '../refund/returned-units';
import type { SoldInvoice } from '../refund/sold-invoice';

/** The products that the cashier has chosen to return, with all data that is needed to refund them. */
export interface PreparedReturn {
  readonly sold: SoldInvoice;
  readonly units: readonly ReturnedUnits[];
  readonly groupIds: ReadonlySet<number | string>;
  readonly refund: Refund;
  /** The register of this device, which pays the refund. */
  readonly register: Register;
  /** The register that made the sale. */
  readonly sellRegister: Register;
  readonly userId: number;
  readonly cartId: string;
}

/**
 * The result of a return dialog. "changed" means that the sale was changed after the cashier had opened it, for example
 * by another return.
 */
export type ReturnOutcome = 'success' | 'changed';
