declare global {
  interface Window {
    /** Only set on the page /dev/soak. Tests use this object to make many sales with the app's own services. */
    soak?: Soak;
  }
}

export interface Soak {
  readonly ledger: SoakLedger;
  /**
   * Sells products. The keys of `quantities` are SKUs. Resolves to `false` if the sale isn't completed yet. To try
   * again, the test calls this method with the same quantities. Two different sales must not have the same quantities,
   * because this method would mistake the second sale for the first one.
   */
  sell(quantities: Readonly<Record<string, number>>): Promise<boolean>;
  /** Stops waiting for the back end to accept the current sale, as a cashier does when the customer is in a hurry. */
  stopWaiting(): Promise<void>;
  /**
   * If the card terminal gives no answer, the app asks the cashier whether the card was charged for the sale. Returns
   * the invoice number of this sale, or `undefined` if no such question is open.
   */
  unansweredSale(): string | undefined;
  answer(isApproved: boolean): Promise<void>;
  /**
   * Returns how many sales may not have reached the back end yet. The test waits until the result is 0. While the app
   * is offline, the result is at least 1, so that the test waits for the network, too.
   */
  open(): Promise<number>;
}

/** The results of the soak test, which makes many sales in a row. The results are kept when the page is reloaded. */
export interface SoakLedger {
  /**
   * For each sale, its ID and the total that the customer was asked to pay. The key of each entry says what was sold:
   * it is the JSON of the SKUs and quantities that were passed to `sell`, such as `{"2009":3}`.
   */
  readonly charged: Record<string, { readonly saleId: string; readonly total: number }>;
  /** The invoice numbers on the printed receipts. */
  readonly printed: readonly string[];
}
