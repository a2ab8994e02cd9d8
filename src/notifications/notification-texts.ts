import { htmlEntities } from '../core/text/html-entities';
import type { NotificationRecord } from './notification-types';

/** What stock notifications are about. */
export const InventoryNotificationType = {
  OutOfStock: 'Out of Stock',
  AboutToRunOut: 'About to Run Out',
  Expiry: 'Expiry',
} as const;

/** A translation key with what its text mentions, ready to stand among markup. */
export interface NotificationMessage {
  readonly key: string;
  readonly params: Readonly<Record<string, string>>;
  /** "1 day": how much time is left, as a number and the key of its unit */
  readonly remaining?: readonly [count: number, unit: string];
}

const remainingTimes: Readonly<Record<string, NotificationMessage['remaining']>> = {
  day: [1, 'day'],
  week: [7, 'days'],
  month: [1, 'month'],
};

export function titleOf({ t, m }: NotificationRecord): string | undefined {
  switch (t) {
    case InventoryNotificationType.OutOfStock:
      return 'Stock run out';
    case InventoryNotificationType.AboutToRunOut:
      return 'Stock about to run out';
    case InventoryNotificationType.Expiry:
      return m?.d?.duration === 'expired' ? 'Expired product' : 'Product about to expire';
    default:
      return undefined;
  }
}

/** Nothing when there is no more to say than the title. Names come from outside: none of them is markup. */
export function messageOf({ t, m }: NotificationRecord): NotificationMessage | undefined {
  if (!m?.d) return undefined;
  const { name = '', stockLocationName = '', quantity = 0, duration = '' } = m.d;
  const params = { name: nameIn(name), stockLocationName: nameIn(stockLocationName) };
  if (t === InventoryNotificationType.OutOfStock) return { key: 'Stock run out_message', params };
  if (t === InventoryNotificationType.AboutToRunOut) {
    return {
      key: 'Stock about to run out_message',
      params: { ...params, quantity: htmlEntities(quantity) },
    };
  }
  if (duration === 'expired') return { key: 'Expired product_message', params };
  const remaining = remainingTimes[duration];
  return remaining && { key: 'Product about to expire_message', params, remaining };
}

/** A name keeps its own direction among the words around it. */
function nameIn(name: string): string {
  return `<bdi>${htmlEntities(name)}</bdi>`;
}
