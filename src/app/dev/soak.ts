declare global {
  interface Window {
    /** Only set on the page /dev/soak. Makes sales with the app's own services, as fast as they can. */
    soak?: Soak;
  }
}

export interface Soak {
  readonly ledger: SoakLedger;
  /** Sells these products only once, even if it is called several times. Resolves to `true` when they are sold. */
  sell(quantities: Readonly<Record<string, number>>): Promise<boolean>;
  /** Stops waiting for an answer, as if the customer had left or wanted to pay in another way. */
  stopWaiting(): Promise<void>;
  /** Returns the number of the sale for which the cashier has to say whether the terminal has charged the card. */
  unansweredSale(): string | undefined;
  answer(isApproved: boolean): Promise<void>;
  /** Returns how many sales may not have reached the back end yet. */
  open(): Promise<number>;
}

/** The results that the page keeps when it is reloaded. */
export interface SoakLedger {
  /** The sale ID and the total that each customer was asked to pay. The key is the customer's products as JSON. */
  readonly charged: Record<string, { readonly saleId: string; readonly total: number }>;
  /** The invoice numbers on the printed receipts. */
  readonly printed: readonly string[];
}
