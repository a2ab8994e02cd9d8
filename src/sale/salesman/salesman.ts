import type { StoreUser } from '../../core/settings/setting-service';

/** A user to whom a sale can be assigned. */
export interface Salesman extends StoreUser {
  readonly isSelected?: boolean;
}

/** The salesman to whom the current sale is assigned. Saved in the local storage together with the cart. */
export interface AssignedSalesman {
  readonly id: number;
  readonly name: string;
}
