import { inject, Service } from '@angular/core';
import { answerOf } from '../core/http/answer-of';
import { PrecisionMath } from '../core/money/precision-math';
import { ConfigStoreService } from '../offline/database/config-store-service';
import type { CartLine } from '../sale/cart/cart-line';
import { DataPermissionService } from './data-permission-service';

const MAX_DISCOUNT = 'MaxDiscount';
/** A customer is waiting: after this long the last known limit holds. */
const LIMIT_MS = 3_000;
/** Shares of a fixed discount are rounded. */
const TOLERANCE = 0.0001;

/** The largest discount that a user may give, in percent. */
@Service()
export class DiscountLimitService {
  private readonly permissions = inject(DataPermissionService);
  private readonly config = inject(ConfigStoreService);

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
}

/** Whether a line’s own discount, or its share of the general one, is above the limit. Promotions don’t count. */
export function exceedsDiscountLimit(
  lines: readonly Pick<CartLine, 'discountPercentage' | 'discountUpdated'>[],
  limit: number | undefined,
): boolean {
  if (limit === undefined) return false;
  const most = PrecisionMath.add(PrecisionMath.divide(limit, 100), TOLERANCE);
  return lines.some(({ discountPercentage, discountUpdated }) => {
    const share = discountUpdated ? discountPercentage : PrecisionMath.divide(discountPercentage, 100);
    return share > most;
  });
}
