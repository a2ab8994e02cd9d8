export interface TaxLine {
  readonly id: number;
  readonly name: string;
  readonly rate: number;
  readonly taxId: number;
}

/** All rates are in percent. The compound tax is charged on the price including the simple taxes (`TaxLines`). */
export interface Tax {
  readonly id: number;
  readonly name: string;
  readonly code: string;
  readonly rate: number;
  readonly subtotal: number;
  readonly TaxLines: readonly TaxLine[];
  readonly coumpoundTaxLineId: number | null;
  readonly CoumpoundTax: { readonly id: number; readonly name: string; readonly rate: number } | null;
}

export type Taxation = 'Inclusive' | 'Exclusive';

export interface PriceSettings {
  readonly taxId: number;
  sellTaxation: Taxation;
  costTaxation: Taxation;
}
