import type { StockECard, StockQuantityUpdate } from '../../pos-core/offline-stock/offline-stock-types';

/** The number of units of one variant that are taken from stock for a sale. */
export interface ServerStockUpdate extends Omit<
  StockQuantityUpdate,
  'variantToInvoiceId' | 'ecards' | 'variantToTracks'
> {
  /** The ID of the invoice row. Missing until the back end has stored the row. */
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
