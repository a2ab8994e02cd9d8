declare global {
  interface Window {
    /** Only set on the page /dev/soak. Tests use this object to make many sales with the app's own services. */
    soak?: Soak;
  }
}

export interface Soak {
  readonly ledger: SoakLedger;
  /**
   * Sells these products. If the method is called again with the same products, they aren't sold a second time.
   * Resolves to `true` when they are sold.
   */
  sell(quantities: Readonly<Record<string, number>>): Promise<boolean>;
  /**
   * Stops waiting for the answer to a payment, as a cashier would if the customer left or wanted to pay in another way.
   */
  stopWaiting(): Promise<void>;
  /**
   * If the card terminal gave no answer, the app asks the cashier whether the card was charged. Returns the invoice
   * number of the sale for which the app is asking this, or `undefined`.
   */
  unansweredSale(): string | undefined;
  answer(isApproved: boolean): Promise<void>;
  /**
   * Returns how many sales may not have reached the back end yet. The result is at least 1 while the app is offline.
   */
  open(): Promise<number>;
}

/** The results of the test so far. They are kept when the page is reloaded. */
export interface SoakLedger {
  /** The sale ID and the total that each customer was asked to pay. The keys are the customers' products as JSON. */
  readonly charged: Record<string, { readonly saleId: string; readonly total: number }>;
  /** The invoice numbers on the printed receipts. */
  readonly printed: readonly string[];
}
