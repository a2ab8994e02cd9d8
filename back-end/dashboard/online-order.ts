export interface OnlineOrder {
  readonly id: number;
  readonly channel: string;
  readonly reference: string;
  readonly at: Date;
  /** The ID of the location that packs the order. */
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
