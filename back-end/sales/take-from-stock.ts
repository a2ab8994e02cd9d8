import type { VariantToInvoice } from '../../src/calc/service-common/pos-invoice/invoice-row';
import { ProductFactory } from '../../src/calc/service-common/product/product-factory';
import { quantityCalculator } from '../../src/calc/service-common/quantity-calculator';
import { PosStockService } from '../../src/calc/service-common/stock/pos-stock-service';
import type { ServerStockUpdate } from '../../src/calc/service-common/stock/stock-update';
import type { Variant } from '../catalogue/goods';
import { addDocument, timestamp } from '../cloud/document-store';
import type { BackEnd, Merchant } from '../state';

/** Lowers the stock of everything that the rows of a sale hold. */
export function takeFromStock(
  backEnd: BackEnd,
  merchant: Merchant,
  rows: readonly VariantToInvoice[],
  locationId: number,
): void {
  for (const change of changesOf(rows, locationId)) lowerStock(backEnd, merchant, change);
}

/** The first goods of which there is less than the rows hold. */
export function findShortage(
  { catalogue }: Merchant,
  rows: readonly VariantToInvoice[],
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

/** What leaves the stock of the goods that have one: units, not the packs and sets that hold them. */
function changesOf(rows: readonly VariantToInvoice[], locationId: number): ServerStockUpdate[] {
  const updates = PosStockService.getQuantityUpdatesForStockLocation(rows, locationId);
  return updates.flatMap((variant) =>
    ProductFactory.getProduct(variant.variantType).getVariantQuantityAndCostOfProduct({
      variant,
      variantDetails: variant.variantDetails,
    }),
  );
}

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
    for (const { trackNo, quantity } of variantToTracks) {
      const track = row.tracks.find((held) => held.trackNo === trackNo);
      if (track) track.quantity = quantityCalculator.subtract(track.quantity, quantity);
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
