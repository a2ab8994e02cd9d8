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

/*
 * These functions create products for tests and fill in all required fields. Each test only has to set the fields that
 * matter to it.
 */

export const vat: Tax = { id: 1, name: 'VAT', rate: 15, TaxLines: [{ id: 1, name: 'VAT', rate: 15 }] };

/**
 * `HERE` is the ID of the location where the sales in the tests take place. `ELSEWHERE` is the ID of another location.
 */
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

/**
 * Creates a part of a composite product, such as one of the items in a gift basket. `quantity` is the number of units
 * in stock. `rate` is the number of units in each basket.
 */
export function part(quantity: number, rate = 1, fields: Partial<ProductVariant> = {}): CompositePart {
  const ProductVariantToStockLocations = [stockRow({ quantity })];
  return {
    productVariantId: 3,
    rate,
    ProductVariant: productVariant(3, { ProductVariantToStockLocations, ...fields }),
  };
}

/** Creates a variant in the format in which the device's database stores it. */
export function offlineVariant(
  id: number,
  fields: Partial<OfflineProductVariant> = {},
): OfflineProductVariant {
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
