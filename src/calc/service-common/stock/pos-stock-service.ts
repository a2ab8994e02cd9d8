import type { StockVariantDetail } from '../../pos-core/offline-stock/offline-stock-types';
import type { VariantToInvoice } from '../pos-invoice/invoice-row';
import { quantityCalculator } from '../quantity-calculator';
import type { ServerStockUpdate } from './stock-update';
import { StockUtils } from './stock-utils';

/** The fields of an invoice line that are needed to calculate how the sale changes the stock. */
export type StockedRow = Pick<
  VariantToInvoice,
  | 'id'
  | 'productVariantId'
  | 'quantity'
  | 'type'
  | 'VariantToInvoiceExtras'
  | 'VariantToInvoicePacks'
  | 'CompositeVariantToInvoiceParts'
  | 'VariantToInvoiceTracks'
  | 'VariantToInvoiceEcards'
>;

/** Calculates how many units are taken from stock for an invoice. */
export class PosStockService {
  /**
   * Returns one stock update for each invoice row, and one for each extra that uses up a product. For example, extra
   * cheese on a burger lowers the stock of cheese.
   */
  static getQuantityUpdatesForStockLocation(
    rows: readonly StockedRow[],
    stockLocationId: number,
  ): ServerStockUpdate[] {
    return rows.flatMap((row) => [
      ...extraUpdates(row, stockLocationId),
      {
        productVariantId: row.productVariantId,
        quantityChanged: row.quantity,
        stockLocationId,
        variantType: row.type,
        variantToInvoiceId: row.id,
        variantDetails: variantDetails(row),
        ecards: StockUtils.mapEcardsForUpdateStocks(row),
        variantToTracks: StockUtils.mapVariantToTrackForUpdateStocks(row),
      },
    ]);
  }
}

/**
 * Returns the stock updates for the extras of an invoice row. The `quantity` of an extra is already the total for
 * the row, so it isn't multiplied by the quantity of the row.
 */
function extraUpdates(
  { id, VariantToInvoiceExtras }: StockedRow,
  stockLocationId: number,
): ServerStockUpdate[] {
  return VariantToInvoiceExtras.flatMap(({ productVariantId, rate, quantity }) =>
    productVariantId
      ? {
          productVariantId,
          quantityChanged: quantityCalculator.multiply(rate ?? 1, quantity),
          stockLocationId,
          variantType: 'child',
          variantToInvoiceId: id,
        }
      : [],
  );
}

function variantDetails(row: StockedRow): StockVariantDetail[] {
  if (row.type === 'child') return [];
  if (row.type === 'package') {
    return row.VariantToInvoicePacks.slice(0, 1).flatMap(({ productVariantId, rate }) =>
      productVariantId ? { productVariantId, rate } : [],
    );
  }
  return row.CompositeVariantToInvoiceParts.flatMap(({ productVariantId, rate, type, sku }) => {
    const productVariant = { id: productVariantId, type };
    if (type !== 'package') return { productVariantId, rate, productVariant };
    // Leave out a pack that has no entry in `VariantToInvoicePacks`, because its content is unknown.
    const pack = row.VariantToInvoicePacks.find(({ parentSku }) => parentSku === sku);
    if (!pack) return [];
    const content = { productVariantId: pack.productVariantId, rate: pack.rate };
    return { productVariantId, rate, productVariant: { ...productVariant, ...content } };
  });
}
