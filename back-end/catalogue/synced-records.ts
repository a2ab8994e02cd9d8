/*
 * Converts a catalogue variant into one nested record with its product, stock rows, extras, packs
 * and gift cards. `syncedVariant` assembles the record and the other functions each build one
 * level of it, reading the catalogue without changing it. IDs, switches and pack links come from
 * the helpers in `records`, so both kinds of record agree on them.
 */
import type { Tax } from '../sign-in/taxes';
import type { Catalogue } from './catalogue';
import type { StockRow, Variant } from './catalogue-types';
import { packLinks, pictures, stockRowId, switchesOf } from './records';

/**
 * Returns a variant in the format that devices store for selling offline. Prices are without tax, because the device
 * adds the tax itself.
 */
export function syncedVariant(catalogue: Catalogue, variant: Variant) {
  // No `View` is involved: the stock and extras of all locations are included, in their stored
  // order.
  return {
    id: variant.id,
    productId: variant.productId,
    name: variant.name,
    sku: variant.sku,
    barCode: variant.barCode,
    type: variant.type,
    trackType: variant.trackType,
    mediaUrl: variant.pictureUrl,
    variantAttributes: JSON.stringify(variant.attributes),
    createdAt: variant.createdAt,
    updatedAt: variant.updatedAt,
    ...switchesOf(variant),
    product: syncedProduct(catalogue, variant),
    productVariantToStockLocations: variant.stock.map((row) => syncedStockRow(catalogue, variant, row)),
    variantExtraLocations: variant.extras.map(({ id, extraId, locationId, price }) => {
      // If the extra is unknown, `extra` is undefined and disappears from the JSON, but the entry
      // with its `extraId` remains.
      const extra = catalogue.extras.get(extraId);
      return {
        id,
        extraId,
        productVariantId: variant.id,
        stockLocationId: locationId,
        price,
        extra: extra && {
          id: extra.id,
          name: extra.name,
          rate: extra.rate,
          fileId: null,
          hasOtherProduct: extra.variantId !== null,
          hasSameLocationPrice: false,
          productVariantId: extra.variantId,
        },
      };
    }),
    variantToPackages: packLinks(catalogue, variant),
    ecards: variant.eCards.map((card) => ({ ...card, productVariantId: variant.id })),
  };
}

function syncedProduct(catalogue: Catalogue, { productId }: Variant) {
  const product = catalogue.product(productId);
  // One variant without a product makes the whole response fail, whereas `variantRecord` would
  // only leave its product out.
  if (!product) throw new Error(`Product ${productId} does not exist.`);
  // `productVariants` stays empty and set parts are given by ID only. Nesting full variants here
  // would lead back to this product without end.
  return {
    id: product.id,
    name: product.name,
    type: product.type,
    description: null,
    categoryId: product.categoryId,
    brandId: null,
    supplierId: null,
    productStatusId: 1,
    batchTracked: catalogue.variantsOf(product).some(({ trackType }) => trackType === 'batch'),
    files: pictures(product),
    variantOptions: product.options,
    productVariants: [],
    variantToComposites: product.parts.map(({ id, variantId, rate }) => ({
      id,
      productId: product.id,
      productVariantId: variantId,
      rate,
    })),
  };
}

/**
 * `stockRowId` gives variant 12 at location 3 the ID 12003, which stays unique only while location
 * IDs are below 1000. The current quantity comes from `quantityAt`, the initial one from the row.
 */
function syncedStockRow(catalogue: Catalogue, variant: Variant, row: StockRow) {
  return {
    id: stockRowId(variant, row),
    productVariantId: variant.id,
    stockLocationId: row.locationId,
    quantity: catalogue.quantityAt(variant, row.locationId),
    initialQuantity: row.initialQuantity,
    retailPrice: row.retailPrice,
    wholeSalePrice: row.wholesalePrice,
    buyPrice: row.cost,
    cost: row.cost,
    initialCost: row.cost,
    taxId: row.taxId,
    variantToTracks: row.tracks,
    tax: syncedTax(catalogue.taxOf(row)),
  };
}

/**
 * Two properties get new names, but `coumpoundTaxLineId` keeps its spelling, because it is the
 * property name that devices receive.
 */
function syncedTax({ id, code, name, rate, coumpoundTaxLineId, CoumpoundTax, TaxLines }: Tax) {
  return { id, code, name, rate, coumpoundTaxLineId, compoundTax: CoumpoundTax, taxLines: TaxLines };
}
