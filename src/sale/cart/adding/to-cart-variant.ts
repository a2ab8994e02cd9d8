import type {
  CartExtra,
  CartVariant,
  ContainedVariant,
  Tax,
  TaxRateLine,
  TrackDetail,
} from '../../../calc/pos-core/cart/cart-types';
import { TaxMethodConstant } from '../../../calc/pos-core/enums/cart-enums';
import { VariantType } from '../../../core/app-constants';
import { PrecisionMath } from '../../../core/money/precision-math';
import { getAllCategoryIdsOfVariant } from '../../../products/category-ids';
import type { CategoryRecord } from '../../../products/category-model';
import type {
  OfflineCompositePart,
  OfflineExtraLocation,
  OfflinePackLink,
  OfflineProductVariant,
  OfflineStockRow,
  OfflineTax,
  RelatedOfflineVariant,
} from '../../../products/variant-types';

const NO_PICTURE = '/assets/images/default_product_icon.svg';
const { add, divide } = PrecisionMath;

/**
 * Converts a variant from the format of the device's database to the format of the calculation library
 * (`src/calc/pos-core`). `row` contains the variant's stock and prices at one location.
 */
export function mapVariantToCartVariant(
  variant: OfflineProductVariant,
  row: OfflineStockRow,
  categories: readonly CategoryRecord[],
  weightUnit: string,
): CartVariant {
  const { product, variantToPackages } = variant;
  const isPackage = variant.type === VariantType.Package;
  const trackDetails = toTrackDetails(isPackage ? firstRow(variantToPackages[0]?.productVariant) : row);
  const tax = toCartTax(firstRow(variant)?.tax);

  return {
    variantId: variant.id,
    sku: variant.sku,
    name: variant.name,
    productName: product.name,
    productId: variant.productId,
    imageUrl: variant.mediaUrl || NO_PICTURE,
    categoryIds: getAllCategoryIdsOfVariant(product.categoryId, categories),
    availableQuantity: trackDetails.length ? countUnits(trackDetails) : row.quantity,
    retailPrice: row.retailPrice,
    wholesalePrice: row.wholeSalePrice,
    cost: row.cost,
    tax: toCartTax(row.tax),
    promotions: variant.promotion ? [variant.promotion] : [],
    productType: product.type,
    type: variant.type,
    trackType: variant.trackType ?? undefined,
    trackDetails,
    extras: variant.variantExtraLocations.map((location) => toCartExtra(location, tax, weightUnit)),
    composites: product.variantToComposites.map(({ id, rate, productVariant: part }) => ({
      ...toContained(id, rate, part),
      productId: part?.productId ?? 0,
      type: part?.type ?? '',
    })),
    packs: isPackage ? toCartPacks(variantToPackages) : packsInside(product.variantToComposites),
    eCards: (variant.ecards ?? []).filter(({ isSold }) => !isSold).map(({ id, code }) => ({ id, code })),
    unit: unitOf(variant, weightUnit),
    isSellable: variant.isSellable,
    manageStockLevel: variant.manageStockLevel,
  };
}

/**
 * Converts a tax to the format of the calculation library (`src/calc/pos-core`). In this format, rates are fractions,
 * such as 0.15 for 15 %. `taxLines` also contains the compound tax, which is charged on the price plus the other taxes.
 */
export function toCartTax(tax: OfflineTax | null | undefined): Tax {
  if (!tax) return { rate: 0, taxLines: [] };
  const { id, name, code, rate, coumpoundTaxLineId, compoundTax } = tax;
  const taxLines = tax.taxLines.map((line) =>
    toTaxLine(line, line.id === coumpoundTaxLineId ? TaxMethodConstant.Compound : TaxMethodConstant.Simple),
  );
  if (compoundTax && !tax.taxLines.some((line) => line.id === compoundTax.id))
    taxLines.push(toTaxLine(compoundTax, TaxMethodConstant.Compound));
  return { id, name, code, rate: divide(rate, 100), taxLines };
}

function toTaxLine(
  { id, name, rate }: { readonly id?: number; readonly name?: string; readonly rate: number },
  type: TaxMethodConstant,
): TaxRateLine {
  return { id, name, rate: divide(rate, 100), taxId: id, type };
}

function toTrackDetails(row: OfflineStockRow | undefined): TrackDetail[] {
  return (row?.variantToTracks ?? []).map(({ id = 0, trackNo, quantity }) => ({
    id,
    trackNo,
    availableQuantity: quantity,
    quantity: 0,
  }));
}

function countUnits(tracks: readonly TrackDetail[]): number {
  return tracks.reduce((sum, { availableQuantity }) => add(sum, availableQuantity), 0);
}

/**
 * Converts an extra to the format of the calculation library (`src/calc/pos-core`). `tax` is the tax of the product
 * that the extra is added to, because extras are taxed like their product.
 */
function toCartExtra({ extra, price }: OfflineExtraLocation, tax: Tax, weightUnit: string): CartExtra {
  const { productVariant: own } = extra;
  const stock = firstRow(own);
  return {
    id: extra.id,
    name: extra.name,
    rate: extra.rate ?? 1,
    price,
    isPartOfOtherProduct: extra.hasOtherProduct,
    variantId: own?.id,
    productId: own?.productId,
    sku: own?.sku,
    type: own?.type,
    manageStockLevel: own?.manageStockLevel,
    availableQuantity: stock?.quantity,
    cost: stock?.cost,
    packs: toCartPacks(own?.variantToPackages ?? []),
    unit: own ? unitOf(own, weightUnit) : '',
    tax,
  };
}

function toCartPacks(links: readonly OfflinePackLink[]): ContainedVariant[] {
  return links.map(({ id, rate, productVariantId, productVariant: unit }) => ({
    ...toContained(id, rate, unit),
    productId: unit?.id ?? productVariantId,
    variantId: productVariantId,
    type: unit?.product.type ?? '',
  }));
}

/**
 * Returns the contents of the packs in a composite product, such as the single bottles of a six-pack in a gift basket.
 * The `id` of each result is the variant ID of the six-pack, and `variantId` is the variant ID of the bottle.
 */
function packsInside(parts: readonly OfflineCompositePart[]): ContainedVariant[] {
  return parts.flatMap(({ productVariant: part }) =>
    part?.type === VariantType.Package
      ? toCartPacks(part.variantToPackages.slice(0, 1)).map((content) => ({ ...content, id: part.id }))
      : [],
  );
}

function toContained(id = 0, rate: number, variant: RelatedOfflineVariant | undefined) {
  const stock = firstRow(variant);
  return {
    id,
    rate,
    variantId: variant?.id ?? 0,
    name: variant?.name ?? '',
    sku: variant?.sku ?? '',
    availableQuantity: stock?.quantity ?? 0,
    cost: stock?.cost,
  };
}

function unitOf({ isWeightedScale }: RelatedOfflineVariant | OfflineProductVariant, unit: string): string {
  return isWeightedScale ? unit : '';
}

function firstRow(variant: RelatedOfflineVariant | OfflineProductVariant | undefined) {
  return variant?.productVariantToStockLocations[0];
}
