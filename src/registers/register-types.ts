import type { PaymentMethodType } from '../core/app-constants';
import type { RegisterStatus } from '../core/app-enums';
import type { StockLocation } from '../core/settings/setting-service';

export interface RegisterPaymentMethod {
  readonly id: number;
  readonly name: string;
  readonly type: PaymentMethodType;
}

export interface Register {
  readonly id: number;
  readonly name: string;
  readonly status: RegisterStatus;
  readonly openedByUserId?: number | null;
  readonly layoutId: number;
  readonly stockLocationId: number;
  readonly stockLocationName?: string;
  readonly shiftId?: number | null;
  readonly StockLocation?: StockLocation;
  /** in the order in which they are offered */
  readonly PaymentMethodToRegisters?: readonly { readonly PaymentMethod: RegisterPaymentMethod }[];
}
