import type { StoredDocument } from '../platform/clouds/document-store';

/** Which application wrote a notification. */
export const NotificationSource = {
  Inventory: 'Inventory',
  OrderManagement: 'Order Management',
  Publish: 'Publish',
  OfflinePos: 'Offline_Pos',
  Pos: 'Pos',
} as const;
export type NotificationSource = (typeof NotificationSource)[keyof typeof NotificationSource];

/** What a silent notification asks of the app. */
export const NotificationType = {
  ProductChanges: 'products_changes',
  ClearOfflineData: 'clear_offline_data',
  /** a register moved to another device */
  ActiveRegisterSession: 'ActiveRegisterSession',
} as const;
export type NotificationType = (typeof NotificationType)[keyof typeof NotificationType];

/** A document of the collection "notifications". Field names are as short as they travel. */
export interface NotificationRecord {
  readonly id: string;
  /** silent: a message to the app that no list shows */
  readonly s: boolean;
  readonly create?: Date;
  /** addressees: "<tenant>-<user id>", "<tenant>", or "null" for everybody */
  readonly oid: readonly string[];
  /** a `NotificationSource`, or "Orders Management" */
  readonly src: string;
  readonly t: string;
  readonly m?: { readonly d?: NotificationPayload };
  /** It was there before the app began to listen: what it tells may be long over. */
  readonly isHistory?: boolean;
}

export interface NotificationPayload {
  /** of a product that runs out or expires */
  readonly name?: string;
  readonly stockLocationName?: string;
  readonly quantity?: number;
  readonly duration?: 'expired' | 'day' | 'week' | 'month';
  /** stands for the device that took the register */
  readonly token?: string;
  readonly registerId?: number;
}

export function asNotification({ data, id }: StoredDocument): NotificationRecord {
  return { ...data, id } as NotificationRecord;
}

/** Which notifications a subscriber wants. */
export interface NotificationQuery {
  readonly silent?: boolean;
  /** what came last instead of everything so far */
  readonly onlyNew?: boolean;
  readonly source?: string;
  readonly type?: string;
  readonly fromDate?: Date;
}

/** When a user last read their notifications: one document of the collection "users" for each. */
export interface FirebaseUserMarker {
  readonly id: string;
  readonly n_last_read: Date;
  /** user id */
  readonly uid: string;
  /** tenant */
  readonly mid: string;
}
