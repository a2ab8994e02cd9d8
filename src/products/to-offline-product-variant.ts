/*
 * Turns a variant with its nested product, packs, extras and tax into the field names and shape
 * that the device stores. The variant's own fields and those of its product are mapped separately
 * and then joined. Variants nested in packs, extras and composite parts go through the same field
 * mapping again, but keep only the type of their product. The input isn't changed, although nested
 * values such as files, tracks and promotions are passed on as the same objects.
 */
import type {
  ExtraLocation,
  OfflineExtraLocation,
  OfflineProduct,
  OfflineProductVariant,
  OfflineStockRow,
  OfflineTax,
  Product,
  ProductVariant,
  RelatedOfflineVariant,
  RelatedVariant,
  StockRow,
} from './variant-types';

/** Converts a variant from the back end's search result to the format in which the device stores variants. */
export function toOfflineProductVariant(
  variant: ProductVariant & { Product: Product },
): OfflineProductVariant {
  return { ...mapVariant(variant), product: mapProduct(variant.Product) };
}

/**
 * Leaving out the rest of the product also ends the descent into composite parts here. Packs and
 * extras are still followed to any depth, so these links must not form a cycle.
 */
function mapRelated(variant: RelatedVariant): RelatedOfflineVariant {
  return { ...mapVariant(variant), product: variant.Product?.type ? { type: variant.Product.type } : {} };
}

function mapVariant(variant: RelatedVariant): Omit<OfflineProductVariant, 'product'> {
  // Each field is named, so a new field of the variant is stored only after it is added here. The
  // dates are checked before the conversion, because `new Date(undefined)` would give an invalid
  // date instead of leaving the field empty.
  return {
    barCode: variant.barCode,
    id: variant.id,
    isPackgable: variant.isPackgable,
    isPurchasable: variant.isPurchasable,
    isSellable: variant.isSellable,
    isTaxable: variant.isTaxable,
    isWeightedScale: variant.isWeightedScale,
    manageStockLevel: variant.manageStockLevel,
    mediaUrl: variant.mediaUrl,
    name: variant.name,
    ecards: variant.Ecards,
    productId: variant.productId,
    productVariantToStockLocations: variant.ProductVariantToStockLocations.map(mapStockRow),
    shippingHeight: variant.shippingHeight,
    shippingLength: variant.shippingLength,
    shippingWeight: variant.shippingWeight,
    shippingWidth: variant.shippingWidth,
    sku: variant.sku,
    supplierCode: variant.supplierCode,
    trackType: variant.trackType,
    type: variant.type,
    variantAttributes: variant.variantAttributes,
    variantExtraLocations: (variant.VariantExtraLocations ?? []).flatMap(mapExtraLocation),
    variantToPackages: (variant.VariantToPackages ?? []).map(({ ProductVariant: unit, ...link }) => ({
      ...link,
      productVariant: unit && mapRelated(unit),
    })),
    createdAt: variant.createdAt && new Date(variant.createdAt),
    updatedAt: variant.updatedAt && new Date(variant.updatedAt),
    isSelected: variant.isSelected,
    promotion: variant.promotion,
  };
}

function mapProduct(product: Product): OfflineProduct {
  // `productVariants` stays empty because the variant holds the product here, not the other way
  // round. The status is reduced to its ID.
  return {
    batchTracked: product.batchTracked,
    brandId: product.brandId,
    categoryId: product.categoryId,
    description: product.description,
    files: product.Files,
    id: product.id,
    name: product.name,
    productStatusId: product.ProductStatus?.id,
    productVariants: [],
    supplierId: product.supplierId,
    type: product.type,
    variantOptions: product.VariantOptions,
    variantToComposites: (product.VariantToComposites ?? []).map((part) => ({
      id: 0,
      productId: part.productId,
      productVariantId: part.productVariantId,
      rate: part.rate,
      productVariant: part.ProductVariant && mapRelated(part.ProductVariant),
    })),
  };
}

function mapStockRow(row: StockRow): OfflineStockRow {
  return {
    buyPrice: row.buyPrice,
    cost: row.cost,
    id: row.id,
    initialCost: row.initialCost,
    initialQuantity: row.initialQuantity,
    productVariantId: row.productVariantId,
    quantity: row.quantity,
    retailPrice: row.retailPrice,
    stockLocationId: row.stockLocationId,
    tax: row.Tax && mapTax(row.Tax),
    taxId: row.taxId,
    variantToTracks: row.VariantToTracks,
    wholeSalePrice: row.wholeSalePrice,
  };
}

export function mapTax(tax: NonNullable<StockRow['Tax']>): OfflineTax {
  // The key `CoumpoundTax` becomes `compoundTax`, but `coumpoundTaxLineId` keeps its spelling.
  // Missing tax lines become an empty list.
  return {
    code: tax.code,
    compoundTax: tax.CoumpoundTax,
    coumpoundTaxLineId: tax.coumpoundTaxLineId,
    id: tax.id,
    name: tax.name,
    rate: tax.rate,
    taxLines: (tax.TaxLines ?? []).map(({ id, name, rate, taxId }) => ({ id, name, rate, taxId })),
  };
}

function mapExtraLocation({ Extra, ...location }: ExtraLocation): OfflineExtraLocation | [] {
  // The caller uses `flatMap`, so an empty array drops this entry from the list.
  if (!Extra) return [];
  // Taking `ProductVariant` out first keeps the unconverted variant from being stored next to the
  // converted one.
  const { ProductVariant: product, ...extra } = Extra;
  return {
    extra: { ...extra, productVariant: product && mapRelated(product) },
    extraId: location.extraId,
    id: location.id,
    price: location.price,
    productVariantId: location.productVariantId,
    stockLocationId: location.stockLocationId,
  };
}
