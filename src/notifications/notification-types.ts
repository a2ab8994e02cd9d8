import type { StoredDocument } from '../platform/clouds/document-store';

export const NotificationSource = {
  Inventory: 'Inventory',
  OrderManagement: 'Order Management',
  Publish: 'Publish',
  OfflinePos: 'Offline_Pos',
  Pos: 'Pos',
} as const;
export type NotificationSource = (typeof NotificationSource)[keyof typeof NotificationSource];

/**
 * The types of silent notifications. Users don't see these notifications: each type tells the app to do a certain task.
 */
export const NotificationType = {
  ProductChanges: 'products_changes',
  ClearOfflineData: 'clear_offline_data',
  /**
   * Another device has taken over this device's register. This device must stop selling, because only one device at a
   * time can use a register.
   */
  ActiveRegisterSession: 'ActiveRegisterSession',
} as const;
export type NotificationType = (typeof NotificationType)[keyof typeof NotificationType];

/**
 * A document of the collection "notifications" in the cloud. Short field names such as `s` come from there, so they
 * can't be changed here.
 */
export interface NotificationRecord {
  readonly id: string;
  /** Whether the notification is silent. Silent notifications are messages to the app and aren't listed. */
  readonly s: boolean;
  readonly create?: Date;
  /**
   * The recipients, by the merchant's `schemaName` and the user ID. For the merchant "demo", "demo-7" means user 7, and
   * "demo" means all users of this merchant. "null" means the users of all merchants.
   */
  readonly oid: readonly string[];
  /**
   * The name of the application that sent the notification, such as "Inventory". The application for orders uses two
   * names: "Order Management" and "Orders Management".
   */
  readonly src: string;
  readonly t: string;
  readonly m?: { readonly d?: NotificationPayload };
  /**
   * Whether the notification was sent before the app started to listen for notifications. Such a notification may be
   * out of date, so the app has to ask the back end whether the notification still applies.
   */
  readonly isHistory?: boolean;
}

export interface NotificationPayload {
  /** The name of the product that is running out or about to expire. */
  readonly name?: string;
  readonly stockLocationName?: string;
  readonly quantity?: number;
  readonly duration?: 'expired' | 'day' | 'week' | 'month';
  /** A random string that identifies the device that is now using the register. */
  readonly token?: string;
  readonly registerId?: number;
}

export function asNotification({ data, id }: StoredDocument): NotificationRecord {
  return { ...data, id } as NotificationRecord;
}

/** Selects the notifications that a subscriber receives. */
export interface NotificationQuery {
  readonly silent?: boolean;
  /**
   * If `true`, the subscriber gets only the notifications that have just arrived. Otherwise, each time a notification
   * arrives, the subscriber gets the full list since the sign-in.
   */
  readonly onlyNew?: boolean;
  readonly source?: string;
  readonly type?: string;
  readonly fromDate?: Date;
}

/** A document of the collection "users" in the cloud. It stores when a user last read the notifications. */
export interface FirebaseUserMarker {
  readonly id: string;
  readonly n_last_read: Date;
  /** The ID of the user who reads the notifications. The field `id` is the ID of the database record. */
  readonly uid: string;
  /** Identifies the merchant. This is the `schemaName` that the back end sends at sign-in. */
  readonly mid: string;
}
