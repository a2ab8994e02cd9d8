import type { PromotionTypeConstant } from '../enums/offline-pos-enums';

/** The rules for one kind of promotion. Prices, refunds and invoices depend on them. */
export interface PromotionKind {
  /**
   * Which units of a cart line get the discount: all of them, or only some. If only some units get it, the units of one
   * line have two prices, and a refund depends on which units are returned.
   */
  readonly discountedUnits: 'all' | 'some';
  /**
   * Whether the discount applies regardless of the other products in the cart. If so, the app can show the reduced
   * price before the product is added to the cart.
   */
  readonly isUnconditional: boolean;
  /** Whether the promotion may make units free even in a shop that forbids sales below cost. */
  readonly allowsFreeUnits: boolean;
}

const kinds: Partial<Record<string, PromotionKind>> = {
  simple: { discountedUnits: 'all', isUnconditional: true, allowsFreeUnits: false },
  conditional: { discountedUnits: 'some', isUnconditional: false, allowsFreeUnits: true },
} satisfies Record<PromotionTypeConstant, PromotionKind>;

/**
 * Returns the rules for the kind of this promotion. Returns `undefined` if there is no promotion, or if its type is
 * unknown, as on some old invoices.
 */
export function kindOfPromotion(
  promotion: { readonly type?: string | null } | null | undefined,
): PromotionKind | undefined {
  return kinds[promotion?.type ?? ''];
}
