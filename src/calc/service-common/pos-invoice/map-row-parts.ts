import { BadRequestException } from '../errors/base-error';
import type { ExtraLocation, ProductVariant, StockRow, Tax } from '../product/product-variant';
import type {
  CompositeVariantToInvoicePart,
  VariantToInvoiceEcard,
  VariantToInvoiceExtra,
  VariantToInvoicePack,
  VariantToInvoiceTrack,
} from './invoice-row';
import { posInvoiceCalculationService as money } from './pos-invoice-calculation-service';
import type { LegacySaleProduct, SoldBatch } from './sale-request';

/*
 * These functions convert the details of a sold line into the format of the back end. The details are extras, serial
 * numbers, batches, gift card codes, and the products inside packs and composite products.
 */

export function mapExtrasToVariantToInvoiceExtras(
  extras: NonNullable<LegacySaleProduct['extras']>,
  locations: readonly ExtraLocation[],
  taxation: string,
  taxId: number | null | undefined,
  taxes: readonly Tax[],
  lineQuantity: number,
): VariantToInvoiceExtra[] {
  const tax = taxes.find(({ id }) => id === taxId);
  const taxRate = money.divide(tax?.rate, 100);
  return extras.map(({ id, price: soldPrice, quantity }) => {
    // `extra` is `undefined` if this shop doesn't offer the extra. `validateExtras` refuses such a sale later.
    const extra = locations.find(({ extraId }) => extraId === id)?.Extra;
    const own = extra?.ProductVariant;
    const price = money.calculateExclusiveExtraPrice(taxation, soldPrice, taxRate);
    return {
      ...(own && { sku: own.sku, availableLocationQuantity: stockOf(own) }),
      price,
      extraId: id,
      quantity: money.multiply(lineQuantity, quantity),
      taxAmount: money.multiply(price, taxRate),
      taxJson: taxText(tax),
      rate: extra?.rate,
      name: extra?.name,
      productVariantId: extra?.productVariantId,
    };
  });
}

export function mapToCompositeVariantToInvoiceParts({
  children = [],
}: ProductVariant): CompositeVariantToInvoicePart[] {
  return children.flatMap((part) =>
    (part.VariantToComposites ?? []).map(({ rate }) => ({
      sku: part.sku,
      rate: rate || 1,
      name: part.name,
      productVariantId: part.id,
      type: part.type,
      availableLocationQuantity: stockOf(part),
    })),
  );
}

/** Returns the content of a pack. For a composite product, returns the content of each pack among its parts. */
export function mapToVariantToInvoicePacks({ type, children = [] }: ProductVariant): VariantToInvoicePack[] {
  if (type === 'package') {
    return children.flatMap((unit) =>
      (unit.VariantToPackages ?? []).map(({ rate, parentSku }) => packOf(unit, rate, parentSku)),
    );
  }
  return children
    .filter((part) => part.type === 'package')
    .map((part) => {
      const link = part.VariantToPackages?.[0];
      if (!link) throw new BadRequestException('Unsupported type of product tries to sell');
      return packOf(link.ProductVariant, link.rate, part.sku);
    });
}

function packOf(
  unit: ProductVariant | undefined,
  rate: number,
  parentSku: string | undefined,
): VariantToInvoicePack {
  return {
    rate,
    sku: unit?.sku,
    name: unit?.name,
    productVariantId: unit?.id,
    availableLocationQuantity: unit ? stockOf(unit) : 0,
    parentSku,
  };
}

export function mapToVariantToInvoiceTrackingBatches(
  batches: readonly SoldBatch[],
  row: StockRow | undefined,
): VariantToInvoiceTrack[] {
  return batches.map(({ trackNo, quantity = 0 }) => ({
    trackNo: String(trackNo),
    quantity,
    ...trackAt(row, String(trackNo)),
    trackType: 'batch',
    productVariantToStockLocationId: row?.id,
  }));
}

export function mapToVariantToInvoiceTrackingSerials(
  serials: readonly string[],
  row: StockRow | undefined,
): VariantToInvoiceTrack[] {
  return serials.map((trackNo) => ({
    trackNo,
    quantity: 1,
    ...trackAt(row, trackNo),
    trackType: 'serial',
    productVariantToStockLocationId: row?.id,
  }));
}

/** Returns the sold serial numbers and batches of the products inside a pack. */
export function mapPackTracks(line: LegacySaleProduct, variant: ProductVariant): VariantToInvoiceTrack[] {
  const tracked = (line.childrens ?? []).filter(({ batches, serials }) => batches?.length || serials?.length);
  return tracked.flatMap(({ sku, batches = [], serials = [] }) => {
    // The sale request names the product inside the pack either by its own SKU or by the SKU of the pack.
    const unit = variant.children?.find((child) => child.sku === sku || child.packSku === sku);
    if (!unit) throw new BadRequestException(`Product variant not found: ${sku}`);
    const row = unit.ProductVariantToStockLocations?.[0];
    if (unit.trackType === 'serial') return mapToVariantToInvoiceTrackingSerials(serials, row);
    if (unit.trackType !== 'batch') return [];
    const needed = money.multiply(line.quantity, unit.VariantToPackages?.[0]?.rate);
    return mapToVariantToInvoiceTrackingBatches(spreadOver(batches, needed, row), row);
  });
}

/**
 * Spreads the needed units over the batches, in the order of the list. No batch gives more units than it has in stock.
 */
function spreadOver(batches: readonly SoldBatch[], needed: number, row: StockRow | undefined): SoldBatch[] {
  let open = needed;
  return batches.map(({ trackNo }) => {
    const track = row?.VariantToTracks?.find((held) => held.trackNo === String(trackNo));
    if (!track) throw new BadRequestException(`Track Info not found: ${trackNo}`);
    const quantity = Math.min(open, track.quantity);
    open = money.subtract(open, quantity);
    return { trackNo, quantity };
  });
}

export function mapEcardsToInvoiceEcards(
  { ecards = [] }: LegacySaleProduct,
  variant: ProductVariant,
): VariantToInvoiceEcard[] {
  return ecards.map((code) => {
    const card = variant.Ecards?.find((candidate) => candidate.code === code);
    if (!card) throw new BadRequestException(`Ecard not found: ${code}`);
    return { code, ecardId: card.id };
  });
}

/** Returns the stock of a variant. For digital gift cards, this is the number of unsold codes. */
export function stockOf({ Product, Ecards, ProductVariantToStockLocations }: ProductVariant): number {
  return Product?.type === 'ecard'
    ? (Ecards?.length ?? 0)
    : (ProductVariantToStockLocations?.[0]?.quantity ?? 0);
}

export function taxText(tax: Tax | undefined): string {
  return JSON.stringify(tax ?? null);
}

function trackAt(
  row: StockRow | undefined,
  trackNo: string,
): Pick<VariantToInvoiceTrack, 'variantToTrackId' | 'issueDate' | 'expiryDate'> {
  const track = row?.VariantToTracks?.find((held) => held.trackNo === trackNo);
  return { variantToTrackId: track?.id, issueDate: track?.issueDate, expiryDate: track?.expiryDate };
}
