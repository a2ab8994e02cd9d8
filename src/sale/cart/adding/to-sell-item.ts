import { copyRecord } from '../../../calc/pos-core/copy-record';
import { SellType, TrackType, VariantType } from '../../../core/app-constants';
import { findStockRow, type SellingPoint } from '../../../products/stock/stock-availability';
import { findActivePromotion } from '../../../products/stock/variant-location-utils';
import { getPriceBySellType } from '../../../products/unit-price';
import type {
  CatalogProduct,
  PackLink,
  Product,
  ProductVariant,
  RelatedVariant,
  StockRow,
  VariantTrack,
} from '../../../products/variant-types';
import type { ChosenItem, SellItem } from './sell-item';

/**
 * Prepares a variant for the cart. `chosen` contains the quantity, extras and serial numbers if the cashier chose them
 * in a dialog. The result is a copy, so that the cart can't change the products that the sell page shows.
 */
export function mapProductToCartItem(
  product: CatalogProduct,
  picked: ProductVariant,
  register: SellingPoint,
  chosen?: ChosenItem,
): SellItem {
  const { ProductVariants: variants, ...Product } = product;
  // Find the variant by its ID and not by its SKU, because a pack with serial numbers can have the same SKU as the
  // single product.
  const wanted = chosen?.variant ?? picked;
  const listed = variants.find(({ id }) => id === wanted.id) ?? wanted;
  const sold = listed.type === VariantType.Package ? withUnit(listed, product) : listed;
  const trackType = chosen?.variant.trackType ?? sold.trackType ?? trackTypeOfParts(Product);
  const row = findStockRow(register, sold);
  const priceAt = (sellType: SellType) => getPriceBySellType({ variant: sold }, register, sellType) ?? 0;

  const variant = copyRecord<ProductVariant>({
    ...sold,
    name: sold.type === VariantType.Package && chosen ? packName(chosen, product) : sold.name,
    Product,
    promotion: findActivePromotion(product, register.stockLocationId) ?? sold.promotion,
    trackType,
    // A cart line only needs the stock row of the register's location. If the variant has serial numbers, this row
    // lists only the serial numbers that the cashier has chosen.
    ProductVariantToStockLocations: row
      ? [trackType === TrackType.SERIAL ? { ...row, VariantToTracks: chosenSerials(chosen, register) } : row]
      : [],
  });
  const isTrackedPack = variant.type === VariantType.Package && Boolean(trackType);
  return {
    variant,
    sku: (isTrackedPack ? findUnit(sold, product)?.sku : undefined) ?? variant.sku,
    name: chosen?.name ?? product.name,
    type: product.type,
    quantity: chosen?.quantity ?? 1,
    extras: copyRecord(chosen?.extras.filter((extra) => extra.quantity > 0) ?? []),
    retailPrice: priceAt(SellType.Retail),
    wholeSalePrice: priceAt(SellType.Wholesale),
  };
}

/**
 * Creates the data for selling one pack, such as a box of six phones. If the phones have serial numbers, the result
 * lists all serial numbers in stock, and the cashier then chooses the six that are in this box.
 */
export function buildPackageLine(pack: ProductVariant, product: CatalogProduct): ChosenItem {
  return {
    variant: withUnit(pack, product),
    quantity: 1,
    extras: [],
    name: pack.name,
    pname: findUnit(pack, product)?.name,
  };
}

/**
 * Returns how many packs are in stock, with one row for each location. The quantity is the number of whole packs that
 * the units in stock can fill: 20 bottles fill three packs of 6. Each row also lists the serial numbers or batches of
 * the units.
 */
export function getPackageStockLocations(pack: ProductVariant, product: CatalogProduct): readonly StockRow[] {
  const unit = findUnit(pack, product);
  const rate = linkTo(pack, unit)?.rate || 1;
  return pack.ProductVariantToStockLocations.map((row) => {
    const stock = unit && findStockRow(row, unit);
    return {
      ...row,
      quantity: Math.floor((stock?.quantity ?? 0) / rate),
      VariantToTracks: stock?.VariantToTracks ?? [],
    };
  });
}

function withUnit(pack: ProductVariant, product: CatalogProduct): ProductVariant {
  const unit = findUnit(pack, product);
  const link = linkTo(pack, unit);
  return {
    ...pack,
    trackType: pack.trackType ?? unit?.trackType,
    VariantToPackages: link ? [{ ...link, ProductVariant: unit && withoutRelations(unit) }] : [],
    ProductVariantToStockLocations: getPackageStockLocations(pack, product),
  };
}

function findUnit(pack: ProductVariant, { ProductVariants: variants }: CatalogProduct) {
  return variants.find((variant) => variant.id !== pack.id && linkTo(pack, variant));
}

function linkTo(pack: ProductVariant, unit: ProductVariant | undefined): PackLink | undefined {
  return unit?.VariantToPackages?.find(({ packageVariantId }) => packageVariantId === pack.id);
}

/**
 * Removes data such as extras and serial numbers from the product inside a pack. The cart doesn't need this data,
 * because it uses the extras and serial numbers of the pack itself.
 */
function withoutRelations(unit: ProductVariant): RelatedVariant {
  return {
    ...unit,
    Product: undefined,
    Extras: undefined,
    VariantExtraLocations: undefined,
    VariantToPackages: undefined,
    ProductVariantToStockLocations: unit.ProductVariantToStockLocations.map((row) => ({
      ...row,
      VariantToTracks: undefined,
    })),
  };
}

/**
 * Returns the product's name followed by the pack's name, such as "Cola-Box". If the pack's name already begins with
 * the product's name, returns the pack's name unchanged.
 */
function packName({ name, pname }: ChosenItem, product: CatalogProduct): string {
  const unit = pname ?? product.name;
  return name?.startsWith(unit) ? name : `${unit}-${name}`;
}

/**
 * Returns how a composite product is tracked, for example by serial numbers or by batches. A composite product has no
 * `trackType` of its own, so the first `trackType` among its parts is used.
 */
function trackTypeOfParts({ VariantToComposites: parts = [] }: Product): TrackType | null | undefined {
  return parts.find(({ ProductVariant: part }) => part?.trackType)?.ProductVariant?.trackType;
}

function chosenSerials(chosen: ChosenItem | undefined, register: SellingPoint): readonly VariantTrack[] {
  return (chosen && findStockRow(register, chosen.variant)?.VariantToTracks) ?? [];
}
