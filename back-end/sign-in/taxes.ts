export interface TaxLine {
  readonly id: number;
  readonly name: string;
  readonly rate: number;
  readonly taxId: number;
}

/**
 * A tax that consists of simple taxes (`TaxLines`) and sometimes a compound tax. The compound tax is charged on the
 * price including the simple taxes. All rates are in percent.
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
