/** Sold by a connected online shop. */
export interface OnlineOrder {
  readonly id: number;
  readonly channel: string;
  readonly reference: string;
  readonly at: Date;
  /** Where it is packed. */
  readonly locationId: number;
  readonly lines: readonly {
    readonly variantId: number;
    readonly name: string;
    readonly quantity: number;
    readonly total: number;
    readonly withoutTax: number;
    readonly cost: number;
  }[];
}
