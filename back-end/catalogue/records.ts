import type { Taxation } from '../sign-in/taxes';
import type { Merchant } from '../state';
import type { Catalogue } from './catalogue';
import type { Product, Promotion, StockRow, Variant } from './catalogue-types';
import { categoryPath } from './category-path';
import { asEntered } from './prices';

/**
 * Settings for a response that contains products: whether the prices include tax, and for which locations each
 * product's stock is listed.
 */
export interface View {
  readonly merchant: Merchant;
  readonly sellTaxation: Taxation;
  readonly costTaxation: Taxation;
  /** If set, the response contains only the stock and the extras of this location. */
  readonly onlyLocationId?: number;
  /**
   * The ID of the location whose stock comes first in the response. The stock of all other locations follows. The order
   * matters, because the app often reads only the first entry.
   */
  readonly firstLocationId?: number;
}

export function viewAsSold(
  merchant: Merchant,
  locations: Pick<View, 'onlyLocationId' | 'firstLocationId'> = {},
): View {
  const { sellTaxation, costTaxation } = merchant.prices;
  return { merchant, sellTaxation, costTaxation, ...locations };
}

export function viewWithoutTax(merchant: Merchant, locations: Pick<View, 'onlyLocationId'> = {}): View {
  return { merchant, sellTaxation: 'Exclusive', costTaxation: 'Exclusive', ...locations };
}

export function productRecord(view: View, product: Product) {
  const { catalogue } = view.merchant;
  return {
    ...productWithoutVariants(view, product),
    ProductVariants: catalogue.variantsOf(product).map((variant) => variantRecord(view, variant)),
  };
}

export function variantRecord(view: View, variant: Variant) {
  const { catalogue } = view.merchant;
  const product = catalogue.product(variant.productId);
  const extras = extraRecords(view, variant);
  return {
    ...plainVariant(view, variant),
    Product: product && productWithoutVariants(view, product),
    VariantExtraLocations: extras,
    Extras: [...new Set(extras.map(({ extraId }) => extraId))].map((extraId) => {
      const offers = extras.filter((extra) => extra.extraId === extraId);
      return {
        ...offers[0]?.Extra,
        VariantExtraLocations: offers.map(({ stockLocationId, productVariantId, price }) => ({
          stockLocationId,
          productVariantId,
          price,
        })),
      };
    }),
    VariantToPackages: packLinks(catalogue, variant).map((link) => {
      const unit = catalogue.variant(link.productVariantId);
      return { ...link, ProductVariant: unit && partRecord(view, unit) };
    }),
    Ecards: variant.eCards,
    Files: pictures(variant),
    promotions: activePromotionsOf(catalogue, variant).map(({ locationIds, ...promotion }) => ({
      ...promotion,
      isAllLocations: locationIds.length === 0,
      PromotionStockLocations: locationIds.map((stockLocationId) => ({ stockLocationId })),
    })),
  };
}

/**
 * Returns the packs that contain a variant, and the number of units in each pack. If the variant is itself a pack,
 * returns only this pack.
 */
export function packLinks(catalogue: Catalogue, variant: Variant) {
  const packs = variant.pack ? [variant] : catalogue.packsOf(variant);
  return packs.flatMap(({ id, pack }) =>
    pack ? { id: pack.id, packageVariantId: id, productVariantId: pack.unitId, rate: pack.rate } : [],
  );
}

export function pictures({ pictureUrl }: Product | Variant): { link: string }[] {
  return pictureUrl === null ? [] : [{ link: pictureUrl }];
}

function productWithoutVariants(view: View, product: Product) {
  const { catalogue } = view.merchant;
  const { id, name, type, categoryId, options, parts } = product;
  return {
    id,
    name,
    type,
    description: null,
    categoryId,
    brandId: null,
    supplierId: null,
    productStatusId: 1,
    ProductStatus: { id: 1 },
    batchTracked: catalogue.variantsOf(product).some(({ trackType }) => trackType === 'batch'),
    isWeightedScale: catalogue.variantsOf(product).some(({ isWeightedScale }) => isWeightedScale),
    price: catalogue.variantsOf(product).map((variant) => shownPrice(view, variant))[0],
    ...(product.pictureUrl === null ? {} : { image: product.pictureUrl }),
    Files: pictures(product),
    VariantOptions: options,
    VariantToComposites: parts.map((part) => {
      const variant = catalogue.variant(part.variantId);
      return {
        id: part.id,
        productId: id,
        productVariantId: part.variantId,
        rate: part.rate,
        ProductVariant: variant && partRecord(view, variant),
      };
    }),
  };
}

/**
 * Returns the data of a variant that is listed inside a product or another variant, for example as part of a set.
 * Unlike the result of `variantRecord`, this data contains only the IDs of other variants. Variants can refer to each
 * other: a six-pack refers to its bottle, and the bottle to its six-pack. If the data of each contained the data of the
 * other, the nesting would never end.
 */
function partRecord(view: View, variant: Variant) {
  const { catalogue } = view.merchant;
  const product = catalogue.product(variant.productId);
  return {
    ...plainVariant(view, variant),
    Product: product && {
      id: product.id,
      name: product.name,
      type: product.type,
      categoryId: product.categoryId,
    },
    VariantToPackages: packLinks(catalogue, variant),
  };
}

function plainVariant(view: View, variant: Variant) {
  return {
    id: variant.id,
    productId: variant.productId,
    name: variant.name,
    sku: variant.sku,
    barCode: variant.barCode,
    mediaUrl: variant.pictureUrl,
    price: shownPrice(view, variant),
    type: variant.type,
    trackType: variant.trackType,
    ...switchesOf(variant),
    variantAttributes: JSON.stringify(variant.attributes),
    createdAt: variant.createdAt,
    updatedAt: variant.updatedAt,
    ProductVariantToStockLocations: rowsOf(view, variant).map((row) => stockRecord(view, variant, row)),
  };
}

export function switchesOf({ isSellable, isWeightedScale, manageStockLevel, type }: Variant) {
  return {
    isSellable,
    isPurchasable: true,
    isTaxable: true,
    isPackgable: type === 'child',
    isWeightedScale,
    manageStockLevel,
  };
}

function rowsOf({ onlyLocationId, firstLocationId }: View, { stock }: Variant): readonly StockRow[] {
  if (onlyLocationId !== undefined) return stock.filter(({ locationId }) => locationId === onlyLocationId);
  const first = stock.filter(({ locationId }) => locationId === firstLocationId);
  return [...first, ...stock.filter(({ locationId }) => locationId !== firstLocationId)];
}

function shownPrice(view: View, variant: Variant): number {
  const [row] = rowsOf(view, variant);
  return row ? asEntered(row.retailPrice, view.sellTaxation, view.merchant.catalogue.taxOf(row).rate) : 0;
}

/** Builds a unique ID for a stock row. A variant has one stock row for each location that sells it. */
export function stockRowId(variant: Variant, row: StockRow): number {
  return variant.id * 1000 + row.locationId;
}

function stockRecord(view: View, variant: Variant, row: StockRow) {
  const { catalogue, locations } = view.merchant;
  const tax = catalogue.taxOf(row);
  const cost = asEntered(row.cost, view.costTaxation, tax.rate);
  return {
    id: stockRowId(variant, row),
    productVariantId: variant.id,
    stockLocationId: row.locationId,
    StockLocation: { id: row.locationId, name: locations.find(({ id }) => id === row.locationId)?.name },
    quantity: catalogue.quantityAt(variant, row.locationId),
    initialQuantity: row.initialQuantity,
    retailPrice: asEntered(row.retailPrice, view.sellTaxation, tax.rate),
    wholeSalePrice: asEntered(row.wholesalePrice, view.sellTaxation, tax.rate),
    buyPrice: cost,
    cost,
    initialCost: cost,
    taxId: row.taxId,
    Tax: tax,
    VariantToTracks: row.tracks,
  };
}

function extraRecords(view: View, variant: Variant) {
  const { catalogue } = view.merchant;
  return variant.extras
    .filter(({ locationId }) => view.onlyLocationId === undefined || locationId === view.onlyLocationId)
    .flatMap(({ id, extraId, locationId, price }) => {
      const extra = catalogue.extras.get(extraId);
      const row = variant.stock.find((candidate) => candidate.locationId === locationId);
      if (!extra || !row) return [];
      const own = extra.variantId === null ? undefined : catalogue.variant(extra.variantId);
      return {
        id,
        extraId,
        productVariantId: variant.id,
        stockLocationId: locationId,
        price: asEntered(price, view.sellTaxation, catalogue.taxOf(row).rate),
        Extra: {
          id: extra.id,
          name: extra.name,
          rate: extra.rate,
          fileId: null,
          File: null,
          hasOtherProduct: extra.variantId !== null,
          hasSameLocationPrice: false,
          productVariantId: extra.variantId,
          ...(own ? { ProductVariant: partRecord(view, own) } : {}),
        },
      };
    });
}

/**
 * Returns all current promotions for a variant. Some of them may be valid only at certain locations, so the caller has
 * to check their `locationIds`.
 */
export function activePromotionsOf(catalogue: Catalogue, variant: Variant): readonly Promotion[] {
  const now = new Date().toISOString();
  const categoryIds = categoryPath(
    catalogue.categories,
    catalogue.product(variant.productId)?.categoryId ?? null,
  );
  return [...catalogue.promotions.values()].filter(({ isAll, itemType, itemIds, startDate, endDate }) => {
    const ids = itemType === 'product' ? [variant.id] : categoryIds;
    const applies = isAll === 1 || ids.some((id) => itemIds.includes(id));
    return applies && startDate <= now && (endDate === null || endDate > now);
  });
}
