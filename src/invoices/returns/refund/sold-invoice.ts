import type { LegacyPosInvoice } from '../../../receipts/record/legacy-pos-invoice';
import type { SaleWithReturns } from '../../reborn-invoice';

/** A sale and all its returns so far, in the format of the back end's older or newer API. */
export type SoldInvoice = OlderSaleWithReturns | SaleWithReturns;

export interface OlderSaleWithReturns {
  readonly sale: LegacyPosInvoice;
  /** The earlier returns of the sale. Their quantities and totals are negative. */
  readonly returns: readonly LegacyPosInvoice[];
}
