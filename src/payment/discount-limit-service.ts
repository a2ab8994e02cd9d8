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
/**
 * How long the app waits for the back end to send the user's discount limit. After this time, the app uses the last
 * limit that was stored on the device.
 */
const LIMIT_MS = 3_000;
/**
 * A line may exceed the discount limit by this fraction (0.01 %). When a fixed discount is divided among the lines of a
 * cart, rounding can put a line slightly above the limit.
 */
const TOLERANCE = 0.0001;

interface DiscountedCart extends Pick<SaleCart, 'quoted'> {
  readonly lines: readonly Pick<
    CartLine,
    'cartToken' | 'quantity' | 'discountPercentage' | 'discountUpdated'
  >[];
}

@Service()
export class DiscountLimitService {
  private readonly permissions = inject(DataPermissionService);
  private readonly config = inject(ConfigStoreService);
  private readonly messages = inject(MessageService);
  private readonly text = injectText();

  /**
   * Returns the user's discount limit in percent. Returns `undefined` if the user has no limit, or if the back end
   * doesn't answer and no limit is stored on the device.
   */
  async get(userId: number): Promise<number | undefined> {
    const key = `${MAX_DISCOUNT}/${userId}`;
    try {
      const permission = await answerOf(this.permissions.getDataPermission(MAX_DISCOUNT), LIMIT_MS);
      const limit = permission?.dataPermissionId ?? null;
      await this.config.setConfigration(key, limit);
      return limit ?? undefined;
    } catch (error) {
      console.warn('The user’s discount limit could not be loaded. The app uses the last known one.', error);
      return (await this.config.getConfigration<number>(key)) ?? undefined;
    }
  }

  /** Returns whether the cart's discounts are within the limit. If they aren't, shows the cashier a message. */
  async allows(cart: DiscountedCart, limit: number | undefined): Promise<boolean> {
    if (!exceedsDiscountLimit(cart, limit)) return true;
    await this.messages.error(this.text('You can’t give more than {{limit}} % discount', { limit }));
    return false;
  }
}

/**
 * Returns whether the discount on any line exceeds the user's limit. A line can have a discount of its own or a share
 * of the cart discount, but never both. Promotions don't count.
 *
 * Lines from a quotation may already contain a discount. With a limit of 10 %:
 * - A quoted discount of 20 % is above the limit, so a manager must have allowed it. The user may take another 10 % off
 *   the quoted price, but only for the quoted number of units.
 * - A quoted discount of 10 % or less counts towards the user's limit: the quotation and the sale together may take off
 *   at most 10 %. Otherwise, users could give their maximum discount twice.
 */
export function exceedsDiscountLimit({ lines, quoted }: DiscountedCart, limit: number | undefined): boolean {
  if (limit === undefined) return false;
  const allowed = divide(limit, 100);
  const least = subtract(1, allowed);
  const quotedDiscount = quoted?.discountShare ?? 0;
  const quotedBase = quotedDiscount > add(allowed, TOLERANCE) ? quotedDiscount : 0;
  return lines.some(({ cartToken, quantity, discountPercentage, discountUpdated }) => {
    const share = discountUpdated ? discountPercentage : divide(discountPercentage, 100);
    const quotedUnits = Math.min(quantity, quoted?.quantities[cartToken] ?? 0);
    const quotedShare = divide(multiply(quotedUnits, quotedBase), quantity);
    return add(subtract(1, share), TOLERANCE) < multiply(subtract(1, quotedShare), least);
  });
}
