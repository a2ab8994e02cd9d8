declare global {
  interface Window {
    /** On the page /dev/soak: sells by the app's own services, as fast as they can. */
    soak?: Soak;
  }
}

export interface Soak {
  readonly ledger: SoakLedger;
  /** Sells goods once, however often it is asked to. True when they have left the cart. */
  sell(goods: Readonly<Record<string, number>>): Promise<boolean>;
  /** The customer leaves though no answer came, or pays another way. */
  goOn(): Promise<void>;
  /** The number of the sale of which only the terminal knows whether it was charged. */
  asked(): string | undefined;
  answer(isApproved: boolean): Promise<void>;
  /** Sales that the back end may not have yet. */
  open(): Promise<number>;
}

/** What outlives a reload. */
export interface SoakLedger {
  /** what customers were asked for, by the goods */
  readonly charged: Record<string, { readonly saleId: string; readonly total: number }>;
  /** the numbers on their receipts */
  readonly printed: readonly string[];
}
