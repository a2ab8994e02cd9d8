import type { VariantToInvoice } from '../pos-invoice/invoice-row';
import type { ServerStockECard, ServerStockTrack } from './stock-update';

type TrackedRow = Partial<Pick<VariantToInvoice, 'VariantToInvoiceTracks'>>;
type ECardRow = Pick<VariantToInvoice, 'productVariantId'> &
  Partial<Pick<VariantToInvoice, 'VariantToInvoiceEcards'>>;

/** Converts the serial numbers, batches and gift card codes of an invoice line into the format for stock changes. */
export const StockUtils = {
  /**
   * Converts serial numbers and batches into the format for stock changes. `absolute` makes the negative quantities of
   * returned products positive.
   */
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

  /**
   * Converts gift card codes into the format for stock changes. If `unsold` is true, the codes are marked as available
   * for sale again.
   */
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
