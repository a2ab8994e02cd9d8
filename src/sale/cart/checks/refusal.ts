/**
 * The reason why the cart refuses a product, a price or a discount. `CartMessageService` has the text for each reason.
 */
export type Refusal =
  | { readonly reason: 'unsellable' | 'belowCost' | 'negativeAfterPromotion'; readonly name: string }
  | { readonly reason: 'belowCostAfterPromotion'; readonly name: string; readonly cost: number }
  /**
   * The stock isn't enough. `name` is the product that is short, which can also be an extra or a part of the sold
   * product. `left` says how many units of this product can still be sold, if this is known.
   */
  | { readonly reason: 'moreThanAvailable'; readonly name: string; readonly left?: number | undefined }
  | { readonly reason: PlainReason };

type PlainReason =
  | 'notSupported'
  | 'outOfStock'
  /**
   * The product can't be bought at this location: either the location doesn't offer it, or all its units or gift card
   * codes have been sold.
   */
  | 'soldOut'
  | 'quantityNotPositive'
  | 'negativePrice'
  /** The serial number is already in the cart, or isn't in stock at this location. */
  | 'serialNotAvailable'
  /**
   * The cart would contain more units than were quoted, and the cashier has no permission to sell more units at the
   * quoted prices.
   */
  | 'notQuoted'
  | 'discountBelowZero'
  | 'discountAboveAll'
  | 'discountAboveTotal'
  /** The discount on the whole cart was removed because prices have changed. */
  | 'discountEnded'
  /** The cart can't be changed, because a payment is in progress or the sale may already be complete. */
  | 'paymentUnderWay';

/**
 * Whether a price is too low because of a promotion, and not because of a price or discount that the cashier entered.
 */
export function isCausedByPromotion({ reason }: Refusal): boolean {
  return reason === 'belowCostAfterPromotion' || reason === 'negativeAfterPromotion';
}
