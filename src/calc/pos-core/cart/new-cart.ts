import { copyRecord } from '../copy-record';
import { DiscountTypeConstant } from '../enums/cart-enums';
import { AmountTypeConstant } from '../enums/common-enums';
import type { Cart, CartDiscount, PriceMode, TaxMode, ValidationSettings } from './cart-types';

/** Validation settings that allow everything, for returns and for sales that the app has already checked. */
export const noChecks: ValidationSettings = {
  allowInsufficientStock: true,
  allowCostGreaterThanPrice: true,
  discountLimit: 1,
};

export function newCart(
  priceMode: PriceMode,
  taxMode: TaxMode,
  categories: readonly unknown[],
  validationSettings: ValidationSettings,
): Cart {
  return {
    id: crypto.randomUUID(),
    lineItems: [],
    priceMode,
    taxMode,
    note: '',
    categories,
    promotionGroups: [],
    discount: noInvoiceDiscount(AmountTypeConstant.Percentage),
    taxSummary: [],
    discountSummary: { Invoice: 0, Product: 0, Promotion: 0 },
    amountSummary: {
      total: 0,
      subtotal: 0,
      totalTax: 0,
      totalDiscounts: 0,
      totalWithoutTax: 0,
      subtotalWithTax: 0,
    },
    promotionSummary: [],
    validationSettings,
    validationErrors: { lineItemErrors: [] },
  };
}

/**
 * Returns an empty cart with the same settings as the given cart. The fields in `overrides` replace those of the new
 * cart.
 */
export function resetCart(cart: Cart, overrides: Partial<Cart> = {}): Cart {
  const { priceMode, taxMode, categories, validationSettings } = cart;
  return {
    ...newCart(priceMode, taxMode, categories, validationSettings),
    ...copyRecord({ categories, validationSettings, ...overrides }),
  };
}

export function noInvoiceDiscount(amountType: AmountTypeConstant): CartDiscount {
  return { unitAmount: 0, amountType, rate: 0, type: DiscountTypeConstant.Invoice, total: 0, name: '' };
}
