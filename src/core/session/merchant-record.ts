import type { StockLocation } from '../settings/setting-service';

export interface UserPermissionEntry {
  readonly eventPath: string;
}

/** The signed-in user with the merchant's own data, as the back end sends it and the device keeps it. */
export interface MerchantRecord {
  /** the user's id */
  readonly id: number;
  readonly email: string;
  readonly name: string;
  readonly companyName: string;
  readonly companyAddress?: string;
  readonly commercialRegisterNumber?: string;
  readonly vatNumber?: string;
  readonly taxNumber?: string;
  /** such as "Asia/Riyadh" */
  readonly timezone?: string;
  readonly logoUrl?: string;
  /** the tenant; also names its local database */
  readonly schemaName: string;
  readonly permissions?: readonly UserPermissionEntry[];
  readonly VelmoAccountSubscription?: unknown;
  readonly intercomUserHash?: string;
  /** sign-in token of the cloud document store */
  readonly 'custom:firebase_token'?: string;
  /** present once the merchant has card terminals */
  readonly nearpayMerchantId?: string | number | null;
  /** added on the device */
  readonly locations?: readonly StockLocation[];
}
