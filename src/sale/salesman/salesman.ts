import type { StoreUser } from '../../core/settings/setting-service';

/** Who may be credited with a sale. */
export interface Salesman extends StoreUser {
  /** chosen for the current sale */
  readonly isSelected?: boolean;
}

/** The salesman of a sale, as the local store keeps it. */
export interface AssignedSalesman {
  readonly id: number;
  readonly name: string;
}
