import { inject, Service } from '@angular/core';
import { answerOf } from '../core/http/answer-of';
import { MessageService } from '../core/messages/message-service';
import { PrecisionMath } from '../core/money/precision-math';
import { injectText } from '../core/text/inject-text';
import { ConfigStoreService } from '../offline/database/config-store-service';
import type { CartLine } from '../sale/cart/cart-line';
import type { SaleCart } from '../sale/cart/sale-cart';
import { DataPermissionService } from './data-permission-service';

const { add, subtract, multiply, divide } = PrecisionMath;

const MAX_DISCOUNT = 'MaxDiscount';
/** A customer is waiting: after this long the last known limit holds. */
const LIMIT_MS = 3_000;
/** Shares of a fixed discount are rounded. */
const TOLERANCE = 0.0001;

interface DiscountedCart extends Pick<SaleCart, 'quoted'> {
  readonly lines: readonly Pick<
    CartLine,
    'cartToken' | 'quantity' | 'discountPercentage' | 'discountUpdated'
  >[];
}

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
  async allows(cart: DiscountedCart, limit: number | undefined): Promise<boolean> {
    if (!exceedsDiscountLimit(cart, limit)) return true;
    await this.messages.error(this.text('You can’t give more than {{limit}} % discount', { limit }));
    return false;
  }
}

/**
 * Whether a line’s own discount, or its share of the general one, is above the limit. Promotions don’t count, nor does
 * what a quotation took off: the limit is measured on the quoted price, for as many units as were quoted.
 */
export function exceedsDiscountLimit({ lines, quoted }: DiscountedCart, limit: number | undefined): boolean {
  if (limit === undefined) return false;
  const least = subtract(1, divide(limit, 100));
  return lines.some(({ cartToken, quantity, discountPercentage, discountUpdated }) => {
    const share = discountUpdated ? discountPercentage : divide(discountPercentage, 100);
    const quotedUnits = Math.min(quantity, quoted?.quantities[cartToken] ?? 0);
    const quotedShare = divide(multiply(quotedUnits, quoted?.discountShare ?? 0), quantity);
    return add(subtract(1, share), TOLERANCE) < multiply(subtract(1, quotedShare), least);
  });
}
