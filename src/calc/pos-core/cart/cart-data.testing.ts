/*
 * Builds a complete variant, extra, promotion or empty cart from a few arguments, so that a test
 * spells out only the values it depends on. `changes` are spread last and replace whole top-level
 * fields, so nested objects aren't merged. Variants and extras share the one `vat` object, and a
 * variant gets another tax through `changes`.
 */
import type { Promotion } from '../promotion/promotion-types';
import type { Cart, CartExtra, CartVariant, Tax } from './cart-types';
import { newCart, noChecks } from './new-cart';

/**
 * Data for tests and benchmarks: a shop that charges 15 % VAT. It allows sales of products that are out of stock,
 * prices below cost, and discounts of any size.
 */

export const vat: Tax = {
  id: 1,
  name: 'VAT',
  code: 'S',
  rate: 0.15,
  taxLines: [{ id: 1, name: 'VAT', rate: 0.15, taxId: 1, type: 'Simple' }],
};

/**
 * `variantId` also determines the SKU and the product ID, so different products in one cart need
 * different IDs.
 */
export function variantOf(
  retailPrice: number,
  variantId = 1,
  changes: Partial<CartVariant> = {},
): CartVariant {
  return {
    sku: `sku-${variantId}`,
    productId: variantId + 1000,
    variantId,
    name: `Variant ${variantId}`,
    productName: `Product ${variantId}`,
    imageUrl: '',
    availableQuantity: 100,
    categoryIds: [],
    retailPrice,
    wholesalePrice: retailPrice,
    tax: vat,
    promotions: [],
    productType: 'simple',
    type: 'simple',
    trackDetails: [],
    composites: [],
    packs: [],
    eCards: [],
    extras: [],
    unit: '',
    manageStockLevel: true,
    ...changes,
  };
}

export function extraOf(price: number, id = 500): CartExtra {
  return { name: `Extra ${id}`, id, rate: 1, price, tax: vat, sku: `sku-${id}`, type: 'simple' };
}

/**
 * `amount` is in percent here: 20 leads to a discount with the `rate` 0.2.
 */
export function promotionOf(changes: Partial<Promotion> = {}): Promotion {
  return {
    id: 1,
    name: 'Offer',
    type: 'simple',
    discountType: 'percentage',
    amount: 20,
    quantity: 0,
    startDate: '2024-01-01',
    endDate: '2024-12-31',
    isAll: 0,
    itemType: 'product',
    itemIds: [],
    ...changes,
  };
}

export function emptyCart(changes: Partial<Cart> = {}): Cart {
  return { ...newCart('Retail', 'Exclusive', [], noChecks), ...changes };
}
