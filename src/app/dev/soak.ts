declare global {
  interface Window {
    /** Only set on the page /dev/soak. Tests use this object to make many sales with the app's own services. */
    soak?: Soak;
  }
}

export interface Soak {
  readonly ledger: SoakLedger;
  /**
   * Sells products by their SKUs. If the result is `false`, try again with the same quantities. Other sales need
   * different quantities.
   */
  sell(quantities: Readonly<Record<string, number>>): Promise<boolean>;
  /** Stops waiting for the back end to accept the current sale, as a cashier does when the customer is in a hurry. */
  stopWaiting(): Promise<void>;
  /** Returns the invoice number if the cashier has to say whether the card was charged. */
  unansweredSale(): string | undefined;
  answer(isApproved: boolean): Promise<void>;
  /** Returns how many sales may not have reached the back end yet. While the app is offline, this is at least 1. */
  open(): Promise<number>;
}

/** The results of the soak test, which makes many sales in a row. The results are kept when the page is reloaded. */
export interface SoakLedger {
  /**
   * For each sale, its ID and the total that the customer was asked to pay. The keys are the `quantities` that were
   * passed to `sell`, as JSON.
   */
  readonly charged: Record<string, { readonly saleId: string; readonly total: number }>;
  /** The invoice numbers on the printed receipts. */
  readonly printed: readonly string[];
}
