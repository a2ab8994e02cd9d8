import type { Register } from '../../../registers/register-types';
import type { Refund } from '../refund/refund';
import type { ReturnedUnits } from '../refund/returned-units';
import type { SoldInvoice } from '../refund/sold-invoice';

/** What the cashier takes back, with all that its payment needs. */
export interface PreparedReturn {
  readonly sold: SoldInvoice;
  readonly units: readonly ReturnedUnits[];
  readonly groupIds: ReadonlySet<number | string>;
  readonly refund: Refund;
  /** of this device */
  readonly register: Register;
  /** of the sale */
  readonly sellRegister: Register;
  readonly userId: number;
  readonly cartId: string;
}

/** "changed": the sale isn’t any more what the cashier has seen of it. */
export type ReturnOutcome = 'success' | 'changed';
