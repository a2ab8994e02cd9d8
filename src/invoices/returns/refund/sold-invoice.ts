import type { LegacyPosInvoice } from '../../../receipts/record/legacy-pos-invoice';
import type { SaleWithReturns } from '../../reborn-invoice';

/** A sale with all that came back of it so far, in the form of its back end. */
export type SoldInvoice = OlderSaleWithReturns | SaleWithReturns;

export interface OlderSaleWithReturns {
  readonly sale: LegacyPosInvoice;
  /** Their quantities and totals are negative. */
  readonly returns: readonly LegacyPosInvoice[];
}
