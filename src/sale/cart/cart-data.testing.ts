import { TaxationType } from '../../core/app-constants';
import { ProductType } from '../../core/app-enums';
import { HERE, productVariant, stockRow, vat } from '../../products/variant-data.testing';
import type { ProductVariant } from '../../products/variant-types';
import type { SellItem } from './adding/sell-item';
import type { CartRules } from './sale-cart';

/*
 * Test data for a shop that charges 15 % tax. Its settings allow sales below cost and sales of products that are out of
 * stock.
 */

export const rules: CartRules = {
  isPosReborn: false,
  register: { stockLocationId: HERE },
  priceConfiguration: { sellTaxStatus: TaxationType.EXCLUSIVE, costTaxStatus: TaxationType.EXCLUSIVE },
  taxConfiguration: { sellTaxation: TaxationType.EXCLUSIVE },
  taxes: [vat],
  posSettings: [],
  categories: [],
  weightUnit: 'kg',
};

/** Creates an item for the cart with the given retail price. Items with different IDs belong to different products. */
export function sellItem(
  id: number,
  retailPrice: number,
  fields: Partial<SellItem> = {},
  variantFields: Partial<ProductVariant> = {},
): SellItem {
  const wholeSalePrice = fields.wholeSalePrice ?? retailPrice;
  const variant = productVariant(id, {
    productId: id,
    Product: { id, name: `Product ${id}`, type: ProductType.SIMPLE },
    ProductVariantToStockLocations: [
      stockRow({ productVariantId: id, quantity: 100, cost: 0, retailPrice, wholeSalePrice }),
    ],
    ...variantFields,
  });
  return {
    variant,
    sku: variant.sku,
    name: variant.name,
    type: variant.Product?.type,
    quantity: 1,
    extras: [],
    retailPrice,
    wholeSalePrice,
    ...fields,
  };
}
