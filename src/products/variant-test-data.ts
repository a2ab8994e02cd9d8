/*
 * Builds variants with stock, prices and tax for tests, both as the back end sends them and as the
 * device stores them. The builders fill in defaults, and those that accept fields spread them
 * last, so a passed value wins. The spread is shallow: a nested object or list that is passed
 * replaces the default one whole. A composite comes from the same builder as an ordinary variant,
 * and its parts carry their own stock rows.
 */
import { VariantType } from '../core/app-constants';
import { ProductType } from '../core/app-enums';
import type { Tax } from '../core/settings/tax-service';
import type {
  CompositePart,
  OfflineProductVariant,
  OfflineStockRow,
  ProductVariant,
  StockRow,
} from './variant-types';

/* Records for tests: complete, ordinary, and changed only in what a test is about. */

export const vat: Tax = { id: 1, name: 'VAT', rate: 15, TaxLines: [{ id: 1, name: 'VAT', rate: 15 }] };

/** The location that sells, and another one. */
export const HERE = 5;
export const ELSEWHERE = 6;

export function stockRow(row: Partial<StockRow> = {}): StockRow {
  return {
    id: 1,
    productVariantId: 1,
    stockLocationId: HERE,
    quantity: 10,
    retailPrice: 10,
    wholeSalePrice: 9,
    cost: 8,
    taxId: vat.id,
    Tax: vat,
    ...row,
  };
}

export function productVariant(id: number, fields: Partial<ProductVariant> = {}): ProductVariant {
  return {
    id,
    productId: 4,
    name: `Variant ${id}`,
    sku: String(id),
    type: VariantType.Child,
    isSellable: true,
    manageStockLevel: true,
    ProductVariantToStockLocations: [stockRow()],
    Product: { id: 4, name: 'Shirt', type: ProductType.VARIANT },
    ...fields,
  };
}

export function compositeVariant(id: number, parts: readonly CompositePart[]): ProductVariant {
  return productVariant(id, {
    type: VariantType.Composite,
    Product: { id, name: 'Basket', type: ProductType.COMPOSITE, VariantToComposites: parts },
  });
}

/** A composite's part, by its variant's stock. */
export function part(quantity: number, rate = 1, fields: Partial<ProductVariant> = {}): CompositePart {
  // `fields` is spread after this list, so stock rows passed there replace the row built from
  // `quantity`. `part(7, 2)` gives variant 3 a stock of 7, with 2 units in each composite.
  const ProductVariantToStockLocations = [stockRow({ quantity })];
  return {
    productVariantId: 3,
    rate,
    ProductVariant: productVariant(3, { ProductVariantToStockLocations, ...fields }),
  };
}

/** A row of the device's database. */
export function offlineVariant(
  id: number,
  fields: Partial<OfflineProductVariant> = {},
): OfflineProductVariant {
  // The row for `ELSEWHERE` comes first, so code that takes the first row instead of searching by
  // location gets the wrong stock.
  return {
    id,
    productId: id,
    name: `Variant ${id}`,
    sku: String(id),
    type: VariantType.Child,
    isSellable: true,
    manageStockLevel: true,
    product: { id, name: `Product ${id}`, type: ProductType.SIMPLE, variantToComposites: [] },
    productVariantToStockLocations: [offlineStockRow(ELSEWHERE), offlineStockRow(HERE)],
    variantExtraLocations: [],
    variantToPackages: [],
    ...fields,
  };
}

/**
 * The location's ID doubles as the quantity, so a stock of 5 comes from `HERE` and 6 from
 * `ELSEWHERE`.
 */
function offlineStockRow(stockLocationId: number): OfflineStockRow {
  return {
    id: stockLocationId,
    productVariantId: 1,
    stockLocationId,
    quantity: stockLocationId,
    retailPrice: 10,
    wholeSalePrice: 9,
    cost: 8,
    taxId: vat.id,
  };
}
