import type { StoreUser } from '../../core/settings/setting-service';

/** A user to whom a sale can be assigned. */
export interface Salesman extends StoreUser {
  readonly isSelected?: boolean;
}

/** The salesman of a sale, as it is kept in the local storage. */
export interface AssignedSalesman {
  readonly id: number;
  readonly name: string;
}
