import { ProductFactory } from '../../src/calc/service-common/product/product-factory';
import { quantityCalculator } from '../../src/calc/service-common/quantity-calculator';
import { PosStockService, type StockedRow } from '../../src/calc/service-common/stock/pos-stock-service';
import type { ServerStockUpdate } from '../../src/calc/service-common/stock/stock-update';
import type { Variant } from '../catalogue/catalogue-types';
import { addDocument, timestamp } from '../cloud/document-store';
import type { BackEnd, Merchant } from '../state';

/**
 * Lowers the stock of all sold products, including those inside packs and sets. For a return, the quantities are
 * negative, so the stock increases.
 */
export function takeFromStock(
  backEnd: BackEnd,
  merchant: Merchant,
  rows: readonly StockedRow[],
  locationId: number,
): void {
  for (const change of changesOf(rows, locationId)) lowerStock(backEnd, merchant, change);
}

/** Returns the first variant whose stock is too low for the sale, or `undefined` if there is enough stock. */
export function findShortage(
  { catalogue }: Merchant,
  rows: readonly StockedRow[],
  locationId: number,
): Variant | undefined {
  const needed = new Map<number, number>();
  for (const { productVariantId: id, quantityChanged } of changesOf(rows, locationId)) {
    needed.set(id, quantityCalculator.add(needed.get(id), quantityChanged));
  }
  for (const [id, quantity] of needed) {
    const variant = catalogue.variant(id);
    if (variant?.manageStockLevel && quantity > catalogue.quantityAt(variant, locationId)) return variant;
  }
  return undefined;
}

/**
 * Returns by how much the stock of each variant changes. Packs and sets have no stock of their own, so the result lists
 * the products inside them instead.
 */
function changesOf(rows: readonly StockedRow[], locationId: number): ServerStockUpdate[] {
  const updates = PosStockService.getQuantityUpdatesForStockLocation(rows, locationId);
  return updates.flatMap((variant) =>
    ProductFactory.getProduct(variant.variantType).getVariantQuantityAndCostOfProduct({
      variant,
      variantDetails: variant.variantDetails,
    }),
  );
}

const unknownTrack = { issueDate: null, expiryDate: null };

function lowerStock(backEnd: BackEnd, merchant: Merchant, change: ServerStockUpdate): void {
  const { catalogue, locations, schemaName } = merchant;
  const { productVariantId, stockLocationId, quantityChanged, variantToTracks = [], ecards = [] } = change;
  const variant = catalogue.variant(productVariantId);
  if (!variant?.manageStockLevel) return;

  const before = catalogue.quantityAt(variant, stockLocationId);
  catalogue.change(productVariantId, ({ stock, eCards }) => {
    const row = stock.find(({ locationId }) => locationId === stockLocationId);
    if (!row) return;
    row.quantity = quantityCalculator.subtract(row.quantity, quantityChanged);
    for (const { id = 0, trackNo, quantity } of variantToTracks) {
      const track = row.tracks.find((held) => held.trackNo === trackNo);
      if (track) track.quantity = quantityCalculator.subtract(track.quantity, quantity);
      // The product was sold at one location and is returned at another. The location of the return has no record of
      // the serial number or batch yet, so add one.
      else if (quantity < 0) row.tracks.push({ ...unknownTrack, id, trackNo, quantity: -quantity });
    }
    for (const { code } of ecards) {
      const card = eCards.find((held) => held.code === code);
      if (card) card.isSold = true;
    }
  });
  if (before <= 0 || catalogue.quantityAt(variant, stockLocationId) > 0) return;
  const stockLocationName = locations.find(({ id }) => id === stockLocationId)?.name;
  addDocument(backEnd, 'notifications', {
    s: false,
    src: 'Inventory',
    t: 'Out of Stock',
    create: timestamp(new Date()),
    oid: [schemaName],
    m: { d: { name: variant.name, stockLocationName } },
  });
}
