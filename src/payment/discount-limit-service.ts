import { inject, Service } from '@angular/core';
import { answerOf } from '../core/http/answer-of';
import { MessageService } from '../core/messages/message-service';
import { PrecisionMath } from '../core/money/precision-math';
import { injectText } from '../core/text/inject-text';
import { ConfigStoreService } from '../offline/database/config-store-service';
import type { CartLine } from '../sale/cart/cart-line';
import { DataPermissionService } from './data-permission-service';

const MAX_DISCOUNT = 'MaxDiscount';
/** A customer is waiting: after this long the last known limit holds. */
const LIMIT_MS = 3_000;
/** Shares of a fixed discount are rounded. */
const TOLERANCE = 0.0001;

type DiscountedLine = Pick<CartLine, 'discountPercentage' | 'discountUpdated'>;

/** The largest discount that a user may give, in percent. */
@Service()
export class DiscountLimitService {
  private readonly permissions = inject(DataPermissionService);
  private readonly config = inject(ConfigStoreService);
  private readonly messages = inject(MessageService);
  private readonly text = injectText();

  /** Nothing when there is no limit, or none was ever heard of. */
  async get(userId: number): Promise<number | undefined> {
    const key = `${MAX_DISCOUNT}/${userId}`;
    try {
      const permission = await answerOf(this.permissions.getDataPermission(MAX_DISCOUNT), LIMIT_MS);
      const limit = permission?.dataPermissionId ?? null;
      await this.config.setConfigration(key, limit);
      return limit ?? undefined;
    } catch (error) {
      console.warn('The last known limit of discounts holds.', error);
      return (await this.config.getConfigration<number>(key)) ?? undefined;
    }
  }

  /** Tells the cashier of a cart with more discount than that. */
  async allows(lines: readonly DiscountedLine[], limit: number | undefined): Promise<boolean> {
    if (!exceedsDiscountLimit(lines, limit)) return true;
    await this.messages.error(this.text('You can’t give more than {{limit}} % discount', { limit }));
    return false;
  }
}

/** Whether a line’s own discount, or its share of the general one, is above the limit. Promotions don’t count. */
export function exceedsDiscountLimit(lines: readonly DiscountedLine[], limit: number | undefined): boolean {
  if (limit === undefined) return false;
  const most = PrecisionMath.add(PrecisionMath.divide(limit, 100), TOLERANCE);
  return lines.some(({ discountPercentage, discountUpdated }) => {
    const share = discountUpdated ? discountPercentage : PrecisionMath.divide(discountPercentage, 100);
    return share > most;
  });
}
