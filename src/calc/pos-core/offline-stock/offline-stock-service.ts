import type { CartLineItem } from '../cart/cart-types';
import { VariantTypesConstant } from '../enums/offline-pos-enums';
import type { StockECard, StockQuantityUpdate, StockTrack, StockVariantDetail } from './offline-stock-types';
import { withSoldECards } from './sold-e-cards';

/** Calculates by how much an offline sale lowers the stock that is stored on the device. */
export class OfflineStockService {
  /**
   * Returns one stock update for each cart line, and one for each extra that is linked to a product. For example, extra
   * cheese on a burger lowers the stock of cheese.
   */
  getQuantityUpdatesForStockLocation(
    lines: readonly CartLineItem[],
    stockLocationId: number,
  ): StockQuantityUpdate[] {
    return withSoldECards(lines).flatMap((line) => [
      ...extraUpdates(line, stockLocationId),
      {
        productVariantId: line.variantId,
        quantityChanged: line.quantity,
        stockLocationId,
        variantType: line.type,
        variantToInvoiceId: line.variantId,
        variantDetails: variantDetails(line),
        ecards: this.mapEcardsForUpdateStocks(line),
        variantToTracks: this.mapVariantToTrackForUpdateStocks(line),
      },
    ]);
  }

  mapVariantToTrackForUpdateStocks(line: CartLineItem, absolute = false): StockTrack[] {
    const now = new Date();
    return line.trackDetails.map(({ id, trackNo, quantity }) => ({
      id,
      expiryDate: now,
      issueDate: now,
      quantity: absolute ? Math.abs(quantity) : quantity,
      supplierId: 0,
      trackNo,
      variantToInvoiceTrackId: id,
    }));
  }

  mapEcardsForUpdateStocks(line: CartLineItem, unsold = false): StockECard[] {
    return withSoldECards([line]).flatMap(({ eCards, variantId }) =>
      eCards.map(({ id, code }) => ({
        id,
        code,
        productVariantId: variantId,
        variantToInvoiceEcardId: id,
        isSold: unsold ? false : undefined,
      })),
    );
  }
}

export const offlineStockService = new OfflineStockService();

/**
 * Returns the stock updates for the extras on a line, such as extra cheese on a burger. Extras that aren't linked to a
 * product have no stock. With 2 slices of cheese on each of 3 burgers, the stock of cheese is lowered by 6.
 */
function extraUpdates(line: CartLineItem, stockLocationId: number): StockQuantityUpdate[] {
  return line.extras
    .filter((extra) => extra.isPartOfOtherProduct && extra.variantId)
    .map((extra) => ({
      productVariantId: extra.variantId,
      quantityChanged: (extra.rate ?? 1) * extra.quantity * line.quantity,
      stockLocationId,
      variantType: VariantTypesConstant.Child,
      variantToInvoiceId: line.variantId,
    }));
}

function variantDetails(line: CartLineItem): StockVariantDetail[] {
  switch (line.type) {
    case VariantTypesConstant.Package:
      return line.packs.slice(0, 1).map(({ variantId, rate = 1 }) => ({ productVariantId: variantId, rate }));
    case VariantTypesConstant.Composite:
      return compositeDetails(line);
    default:
      return [];
  }
}

/**
 * Returns the parts of a composite product, and how many units of each part the product needs. If a part is a pack,
 * such as a box of 6 cans in a gift basket, the result contains both the box and the cans.
 */
function compositeDetails({ composites, packs }: CartLineItem): StockVariantDetail[] {
  return composites.flatMap((part) => {
    const detail = { productVariantId: part.variantId, rate: part.rate ?? 1 };
    const productVariant = { id: part.variantId, type: part.type };
    if (packs.length === 0 || part.type !== VariantTypesConstant.Package) {
      return [{ ...detail, productVariant }];
    }
    return packs
      .filter((pack) => pack.id === part.variantId)
      .slice(0, 1)
      .map(({ variantId, rate = 1 }) => ({
        ...detail,
        productVariant: { ...productVariant, productVariantId: variantId, rate },
      }));
  });
}
