import { htmlEntities } from '../core/text/html-entities';
import type { NotificationRecord } from './notification-types';

export const InventoryNotificationType = {
  OutOfStock: 'Out of Stock',
  AboutToRunOut: 'About to Run Out',
  Expiry: 'Expiry',
} as const;

/**
 * A translation key and the parameters of its text. The text is shown as HTML, so the parameters are already escaped.
 */
export interface NotificationMessage {
  readonly key: string;
  readonly params: Readonly<Record<string, string>>;
  /**
   * The time until the product expires, or how many products are left. The number is followed by the singular and the
   * plural of its noun, for example 7, "day" and "days". The nouns are translation keys.
   */
  readonly remaining?: readonly [count: number, singular: string, plural: string];
}

const remainingTimes: Readonly<Record<string, NotificationMessage['remaining']>> = {
  day: [1, 'day', 'days'],
  week: [7, 'day', 'days'],
  month: [1, 'month', 'months'],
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

/**
 * Returns the text below the title, or `undefined` if the title says everything. The names in the text are escaped,
 * because they come from the back end and the text is shown as HTML.
 */
export function messageOf({ t, m }: NotificationRecord): NotificationMessage | undefined {
  if (!m?.d) return undefined;
  const { name = '', stockLocationName = '', quantity = 0, duration = '' } = m.d;
  const params = { name: nameIn(name), stockLocationName: nameIn(stockLocationName) };
  if (t === InventoryNotificationType.OutOfStock) return { key: 'Stock run out_message', params };
  if (t === InventoryNotificationType.AboutToRunOut) {
    const remaining = [quantity, 'product', 'products'] as const;
    return { key: 'Stock about to run out_message', params, remaining };
  }
  if (duration === 'expired') return { key: 'Expired product_message', params };
  const remaining = remainingTimes[duration];
  return remaining && { key: 'Product about to expire_message', params, remaining };
}

/**
 * Returns a name as HTML for use inside a sentence. The `<bdi>` keeps an Arabic name from changing the order of the
 * words around it in an English sentence.
 */
function nameIn(name: string): string {
  return `<bdi>${htmlEntities(name)}</bdi>`;
}
