declare global {
  interface Window {
    /** Only set on the page /dev/soak. Tests use this object to make many sales with the app's own services. */
    soak?: Soak;
  }
}

export interface Soak {
  readonly ledger: SoakLedger;
  /**
   * Sells products. The keys of `quantities` are SKUs. Each sale of a test must have other quantities, because a
   * repeated call with the same quantities doesn't sell them again. Resolves to `false` if the sale isn't completed
   * yet. The test then has to repeat the call.
   */
  sell(quantities: Readonly<Record<string, number>>): Promise<boolean>;
  /**
   * Stops waiting for the answer to a payment, as a cashier would if the customer left or wanted to pay in another way.
   */
  stopWaiting(): Promise<void>;
  /**
   * Returns the invoice number of a sale whose card payment is unclear, because the card terminal gave no answer. The
   * app then asks the cashier whether the card was charged. Returns `undefined` if there is no such sale.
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
   * The sale ID and the total that each customer was asked to pay. The keys are the `quantities` that were passed to
   * `sell`, as JSON.
   */
  readonly charged: Record<string, { readonly saleId: string; readonly total: number }>;
  /** The invoice numbers on the printed receipts. */
  readonly printed: readonly string[];
}
