export interface TaxLine {
  readonly id: number;
  readonly name: string;
  readonly rate: number;
  readonly taxId: number;
}

/**
 * A tax with its parts. All rates are in percent. A compound tax is charged on the price including the simple taxes.
 */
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
