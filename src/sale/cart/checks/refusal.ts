/** Why something can’t be sold as asked. `CartMessageService` tells the cashier. */
export type Refusal =
  | { readonly reason: 'unsellable' | 'belowCost' | 'negativeAfterPromotion'; readonly name: string }
  | { readonly reason: 'belowCostAfterPromotion'; readonly name: string; readonly cost: number }
  | { readonly reason: PlainReason };

type PlainReason =
  | 'notSupported'
  | 'outOfStock'
  /** not kept at this location, or no code is left to sell */
  | 'soldOut'
  | 'moreThanAvailable'
  | 'quantityNotPositive'
  | 'negativePrice'
  /** a serial number that is in the cart already, or not in stock here */
  | 'serialNotAvailable'
  /** more than a quotation has, for whom its prices aren’t open */
  | 'notQuoted'
  | 'discountBelowZero'
  | 'discountAboveAll'
  | 'discountAboveTotal'
  /** the one on the whole sale, by other prices */
  | 'discountEnded'
  /** The cart was sent, and may be sold already. */
  | 'paymentUnderWay';

/** No cashier has given this price. */
export function isByOffer({ reason }: Refusal): boolean {
  return reason === 'belowCostAfterPromotion' || reason === 'negativeAfterPromotion';
}
