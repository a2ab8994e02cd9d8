import { copyRecord } from '../calc/pos-core/copy-record';
import { compositeStock } from '../calc/service-common/product/product-arithmetic';
import { TaxationType, VariantType } from '../core/app-constants';
import { roundAmount } from '../core/money/money-helpers';
import { PrecisionMath } from '../core/money/precision-math';
import type { PriceConfiguration, Tax } from '../core/settings/tax-service';
import { parseJson } from '../core/storage/parse-json';
import { findStockRow } from './stock/stock-availability';
import type {
  CatalogProduct,
  ExtraLocation,
  OfferedExtra,
  ProductVariant,
  RelatedVariant,
  StockRow,
  VariantAttribute,
  VariantOption,
} from './variant-types';

/*
 * The back end sends complete products, which contain all their variants. The device's database stores each variant
 * separately. The functions in this file build complete products from the stored variants.
 */

/**
 * Builds the products with the given IDs from the given variants, in the format of the back end. Leaves out products
 * that have none of these variants.
 */
export function mapVariantsToProducts(
  productIds: readonly number[],
  variants: readonly ProductVariant[],
  isPriceInclusive: boolean,
  taxes: readonly Tax[],
): CatalogProduct[] {
  return productIds.flatMap((productId) => {
    const own = variants.filter((variant) => variant.productId === productId);
    const product = own[0]?.Product;
    if (!product) return [];
    return {
      type: product.type,
      AppProductStatuses: [],
      description: product.description,
      name: product.name,
      batchTracked: product.batchTracked,
      id: product.id,
      brandId: product.brandId,
      categoryId: product.categoryId,
      supplierId: product.supplierId,
      productStatusId: product.productStatusId,
      VariantOptions: variantOptions(productId, own),
      Files: [],
      ProductVariants: own.map((variant) => offeredVariant(variant, isPriceInclusive ? taxes : [])),
      VariantToComposites: product.VariantToComposites,
    };
  });
}

/**
 * Returns the options of a product, such as size and colour. The names of the options come from the first variant. The
 * values of each option come from all variants.
 */
function variantOptions(productId: number, variants: readonly ProductVariant[]): VariantOption[] {
  const attributes = variants.map(
    ({ variantAttributes }) => parseJson<VariantAttribute[]>(variantAttributes || null) ?? [],
  );
  const options = attributes[0] ?? [];
  const choices = attributes.flatMap((list) => list.slice(0, options.length)).filter(({ value }) => value);
  return options.map(({ option, optionId }) => {
    const values = choices.filter((choice) => choice.option === option).map(({ value }) => value);
    return { option, id: optionId, productId, values: [...new Set(values)] };
  });
}

/**
 * Copies a variant, so that pages can change the copy without affecting the original. Adds the tax to the prices of the
 * copy and its extras. If the shop shows prices without tax, `taxes` is empty and the prices stay the same.
 */
function offeredVariant(variant: ProductVariant, taxes: readonly Tax[]): ProductVariant {
  const copy = copyRecord(variant);
  const rateOf = (row: StockRow | undefined) => taxes.find(({ id }) => id === row?.taxId)?.rate ?? 0;
  copy.VariantExtraLocations = copy.VariantExtraLocations?.map((offer) => ({
    ...offer,
    price: withTax(offer.price, rateOf(findStockRow(offer, copy)), TaxationType.INCLUSIVE),
  }));
  copy.ProductVariantToStockLocations = copy.ProductVariantToStockLocations.map((row) => ({
    ...row,
    ...sellingPrices(row, (price) => withTax(price, rateOf(row), TaxationType.INCLUSIVE)),
  }));
  if (copy.VariantExtraLocations?.length) copy.Extras = offeredExtras(copy.VariantExtraLocations);
  return copy;
}

function offeredExtras(locations: readonly ExtraLocation[]): OfferedExtra[] {
  const extraIds = [...new Set(locations.map(({ extraId }) => extraId))];
  return extraIds.flatMap((extraId) => {
    const own = locations.filter((location) => location.extraId === extraId);
    const extra = own[0]?.Extra;
    return extra ? { ...copyRecord(extra), VariantExtraLocations: copyRecord(own) } : [];
  });
}

/**
 * Returns the variant IDs of the parts and extras of the given variants, such as the items in a gift basket or the
 * extra cheese on a burger. The result may contain the same ID several times.
 */
export function collectChildVariantIds(variants: readonly (RelatedVariant | undefined)[]): number[] {
  return variants.flatMap((variant) => [
    ...(variant?.Product?.VariantToComposites ?? []).map((part) => part.productVariantId),
    ...(variant?.VariantExtraLocations ?? []).flatMap(({ Extra }) => Extra?.productVariantId ?? []),
  ]);
}

/**
 * Prepares a variant so that it can be sold at one location. The variant comes from the device's database. The function
 * removes the stock and the extras of all other locations, and adds the tax to the prices and costs if
 * `priceConfiguration` says so. `children` contains the variants of the parts and extras, such as the items in a gift
 * basket. The function changes `variant` itself, but not the `children`, because other variants may use the same
 * objects.
 */
export function applyPriceConfiguration(
  variant: ProductVariant,
  children: readonly ProductVariant[],
  priceConfiguration: PriceConfiguration,
  locationId: number,
  taxes: readonly Tax[] = [],
): void {
  const rows = pricedRows(variant, locationId, priceConfiguration, taxes);
  variant.pricedBy = priceConfiguration;
  variant.ProductVariantToStockLocations =
    priceConfiguration.sellTaxStatus === TaxationType.EXCLUSIVE
      ? rows
      : rows.map((row) => ({ ...row, ...sellingPrices(row, roundAmount) }));

  const childOf = (id: number | null | undefined) => children.find((child) => child.id === id);

  variant.VariantExtraLocations = variant.VariantExtraLocations?.filter(
    ({ stockLocationId }) => stockLocationId === locationId,
  ).map(({ Extra: extra, ...offer }) => ({
    ...offer,
    price: withTax(offer.price, rows[0]?.Tax?.rate ?? 0, priceConfiguration.sellTaxStatus),
    Extra: extra && { ...extra, ProductVariant: childOf(extra.productVariantId) },
  }));

  if (variant.type !== VariantType.Composite || !variant.Product) return;
  variant.Product = {
    ...variant.Product,
    VariantToComposites: variant.Product.VariantToComposites?.map((part) => {
      const child = childOf(part.productVariantId);
      return {
        ...part,
        ProductVariant: child && {
          ...child,
          ProductVariantToStockLocations: pricedRows(child, locationId, priceConfiguration, []),
        },
      };
    }),
  };
}

function pricedRows(
  variant: ProductVariant,
  locationId: number,
  { sellTaxStatus, costTaxStatus }: PriceConfiguration,
  taxes: readonly Tax[],
): StockRow[] {
  return rowsAtLocation(variant, locationId).map((row) => {
    const tax = taxes.find(({ id }) => String(id) === String(row.taxId));
    const rate =
      tax?.rate ?? (row.Tax?.TaxLines ?? []).reduce((sum, line) => PrecisionMath.add(sum, line.rate), 0);
    return {
      ...row,
      ...sellingPrices(row, (price) => withTax(price, rate, sellTaxStatus)),
      cost: withTax(row.cost, rate, costTaxStatus),
      Tax: tax ?? (row.Tax && { ...row.Tax, rate }),
    };
  });
}

/**
 * Returns the variant's stock rows for the location. If the location doesn't sell the variant, returns a row with a
 * quantity and a price of 0. The variant then counts as sold out.
 */
function rowsAtLocation(
  { ProductVariantToStockLocations: rows }: ProductVariant,
  locationId: number,
): StockRow[] {
  const own = rows.filter(({ stockLocationId }) => stockLocationId === locationId);
  if (own.length > 0) return own;
  return rows
    .slice(0, 1)
    .map((row) => ({ ...row, quantity: 0, retailPrice: 0, wholeSalePrice: 0, buyPrice: 0 }));
}

export function sellingPrices(
  { retailPrice, wholeSalePrice }: Pick<StockRow, 'retailPrice' | 'wholeSalePrice'>,
  change: (price: number) => number,
): Pick<StockRow, 'retailPrice' | 'wholeSalePrice'> {
  return { retailPrice: change(retailPrice), wholeSalePrice: change(wholeSalePrice) };
}

/**
 * Converts an amount without tax to the amount that the shop shows. If `status` is `INCLUSIVE`, the shop shows amounts
 * with tax, so the tax is added. Otherwise, the amount stays the same. `rate` is in percent.
 */
export function withTax(amount: number, rate: number, status: TaxationType | undefined): number {
  if (status !== TaxationType.INCLUSIVE) return amount;
  return PrecisionMath.multiply(amount, PrecisionMath.add(1, PrecisionMath.divide(rate, 100)));
}

/** Returns the cost of one unit without tax, or `undefined` if the location doesn't sell the variant. */
export function getVariantCostAtLocation(
  variant: RelatedVariant,
  locationId: number,
  costTaxStatus: TaxationType | undefined,
): number | undefined {
  if (variant.type === VariantType.Composite) {
    return (variant.Product?.VariantToComposites ?? []).reduce((sum, { ProductVariant: part, rate }) => {
      const cost = part && getVariantCostAtLocation(part, locationId, costTaxStatus);
      return PrecisionMath.add(sum, PrecisionMath.multiply(cost, rate));
    }, 0);
  }
  const row = findStockRow({ stockLocationId: locationId }, variant);
  if (!row || costTaxStatus !== TaxationType.INCLUSIVE) return row?.cost;
  return PrecisionMath.divide(row.cost, PrecisionMath.add(1, PrecisionMath.divide(row.Tax?.rate, 100)));
}

/**
 * Returns the number of units in stock. For a composite product, this is the number of units that can be made from the
 * parts in stock. Parts whose stock the app doesn't keep track of don't limit this number.
 */
export function getAvailableQuantityAtLocation(
  variant: RelatedVariant,
  locationId: number,
  asPart = false,
): number | undefined {
  if (variant.type === VariantType.Composite) {
    const parts = variant.Product?.VariantToComposites?.map(({ rate, ProductVariant: part }) => ({
      rate,
      quantity: (part && getAvailableQuantityAtLocation(part, locationId, true)) ?? NaN,
    }));
    return parts && compositeStock(parts);
  }
  if (!variant.manageStockLevel) return asPart ? Infinity : 0;
  return findStockRow({ stockLocationId: locationId }, variant)?.quantity;
}
