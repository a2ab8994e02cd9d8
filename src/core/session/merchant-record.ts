import type { StockLocation } from '../settings/setting-service';

export interface UserPermissionEntry {
  readonly eventPath: string;
}

/**
 * The signed-in user, with data about the merchant. The back end sends this record at sign-in, and the device stores
 * it.
 */
export interface MerchantRecord {
  /** The ID of the user, not of the merchant. */
  readonly id: number;
  readonly email: string;
  readonly name: string;
  readonly companyName: string;
  readonly companyAddress?: string;
  readonly commercialRegisterNumber?: string;
  readonly vatNumber?: string;
  readonly taxNumber?: string;
  /** For example "Asia/Riyadh". */
  readonly timezone?: string;
  readonly logoUrl?: string;
  /** Identifies the merchant in the back end, and is part of the name of the merchant's local database. */
  readonly schemaName: string;
  readonly permissions?: readonly UserPermissionEntry[];
  readonly VelmoAccountSubscription?: unknown;
  readonly intercomUserHash?: string;
  /** The token for signing in to the cloud database from which the app gets its notifications. */
  readonly 'custom:firebase_token'?: string;
  /** The merchant's ID with the provider of the card terminals. Only set if the merchant has card terminals. */
  readonly nearpayMerchantId?: string | number | null;
  /** The merchant's shops and other stock locations. The app loads them with a separate request and adds them here. */
  readonly locations?: readonly StockLocation[];
}
