import type { StockECard, StockQuantityUpdate } from '../../pos-core/offline-stock/offline-stock-types';

/** Units of one variant that a stored sale takes from a location's stock. */
export interface ServerStockUpdate extends Omit<
  StockQuantityUpdate,
  'variantToInvoiceId' | 'ecards' | 'variantToTracks'
> {
  /** The stored row. */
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
