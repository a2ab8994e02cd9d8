import type { StockECard, StockQuantityUpdate } from '../../pos-core/offline-stock/offline-stock-types';

/** The number of units of one variant that a stored sale takes from the stock of a location. */
export interface ServerStockUpdate extends Omit<
  StockQuantityUpdate,
  'variantToInvoiceId' | 'ecards' | 'variantToTracks'
> {
  /** The ID of the invoice row. Missing until the row is stored. */
  readonly variantToInvoiceId?: number;
  readonly ecards?: ServerStockECard[];
  readonly variantToTracks?: ServerStockTrack[];
}

export type ServerStockECard = Omit<StockECard, 'variantToInvoiceEcardId'> & {
  readonly variantToInvoiceEcardId?: number;
};

export interface ServerStockTrack {
  readonly id?: number;
  readonly trackNo: string;
  readonly quantity: number;
  readonly expiryDate?: string | null;
  readonly issueDate?: string | null;
  readonly supplierId?: number | null;
  readonly variantToInvoiceTrackId?: number;
}
