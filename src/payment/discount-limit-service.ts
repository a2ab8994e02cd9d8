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
/** How long the app waits for the user's discount limit. After that, it uses the last limit stored on the device. */
const LIMIT_MS = 3_000;
/** A line may exceed the discount limit by 0.01 %, because a discount on the whole cart is rounded for each line. */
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
   * Returns the user's discount limit in percent. `undefined` means that the user has no limit, or that it is unknown.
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
 * Returns whether a line has a higher discount than the user may give. This includes its share of a discount on the
 * whole cart.
 */
export function exceedsDiscountLimit({ lines, quoted }: DiscountedCart, limit: number | undefined): boolean {
  if (limit === undefined) return false;
  const allowed = divide(limit, 100);
  const least = subtract(1, allowed);
  const quotedDiscount = quoted?.discountShare ?? 0;
  // A quoted discount above the limit was allowed by a manager, so it doesn't count towards the limit. A lower quoted
  // discount counts, because users could otherwise give their maximum discount twice.
  const quotedBase = quotedDiscount > add(allowed, TOLERANCE) ? quotedDiscount : 0;
  return lines.some(({ cartToken, quantity, discountPercentage, discountUpdated }) => {
    const share = discountUpdated ? discountPercentage : divide(discountPercentage, 100);
    const quotedUnits = Math.min(quantity, quoted?.quantities[cartToken] ?? 0);
    const quotedShare = divide(multiply(quotedUnits, quotedBase), quantity);
    return add(subtract(1, share), TOLERANCE) < multiply(subtract(1, quotedShare), least);
  });
}
