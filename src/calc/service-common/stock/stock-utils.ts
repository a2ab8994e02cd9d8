import type { VariantToInvoice } from '../pos-invoice/invoice-row';
import type { ServerStockECard, ServerStockTrack } from './stock-update';

type TrackedRow = Partial<Pick<VariantToInvoice, 'VariantToInvoiceTracks'>>;
type ECardRow = Pick<VariantToInvoice, 'productVariantId'> &
  Partial<Pick<VariantToInvoice, 'VariantToInvoiceEcards'>>;

/** Serials, batches and codes of an invoice row, as stock knows them. */
export const StockUtils = {
  /** Returns hold negative quantities; `absolute` drops the sign. */
  mapVariantToTrackForUpdateStocks(
    { VariantToInvoiceTracks = [] }: TrackedRow,
    absolute = false,
  ): ServerStockTrack[] {
    return VariantToInvoiceTracks.map((track) => ({
      id: track.variantToTrackId,
      expiryDate: track.expiryDate,
      issueDate: track.issueDate,
      quantity: absolute ? Math.abs(track.quantity) : track.quantity,
      supplierId: track.supplierId,
      trackNo: track.trackNo,
      variantToInvoiceTrackId: track.id,
    }));
  },

  /** `unsold` gives the codes back. */
  mapEcardsForUpdateStocks(
    { productVariantId, VariantToInvoiceEcards = [] }: ECardRow,
    unsold = false,
  ): ServerStockECard[] {
    return VariantToInvoiceEcards.map(({ id, ecardId, code }) => ({
      id: ecardId,
      code,
      productVariantId,
      variantToInvoiceEcardId: id,
      ...(unsold && { isSold: false }),
    }));
  },
};
