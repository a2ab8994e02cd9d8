import type { Register } from '../../../registers/register-types';
import type { Refund } from '../refund/refund';
import type { ReturnedUnits } from '../refund/returned-units';
import type { SoldInvoice } from '../refund/sold-invoice';

/** The products that the cashier has selected for a return, with all the data that is needed to refund them. */
export interface PreparedReturn {
  readonly sold: SoldInvoice;
  readonly units: readonly ReturnedUnits[];
  readonly groupIds: ReadonlySet<number | string>;
  readonly refund: Refund;
  /** The register from which the refund is paid: the one that this device is using. */
  readonly register: Register;
  /** The register that was used for the original sale. */
  readonly sellRegister: Register;
  readonly userId: number;
  readonly cartId: string;
}

/**
 * The result of the dialogs for a return. "changed" means that the customer wasn't refunded, because the sale has
 * changed since the cashier opened it. For example, another device may have recorded a return.
 */
export type ReturnOutcome = 'success' | 'changed';
