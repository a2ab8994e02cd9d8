import type { Register } from '../../../registers/register-types';
import type { Refund } from '../refund/refund';
import type { ReturnedUnits } from '../refund/returned-units';
import type { SoldInvoice } from '../refund/sold-invoice';

/** The products that the cashier has chosen to return, with everything that is needed to pay the refund. */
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

/** "changed" means that the sale was changed, for example by another return, since the cashier opened it. */
export type ReturnOutcome = 'success' | 'changed';
