import { TaxationType } from '../../../core/app-constants';
import type { PriceConfiguration } from '../../../core/settings/tax-service';
import { findStockRow } from '../../../products/stock/stock-availability';
import { withoutTax } from '../../../products/unit-price';
import { sellingPrices, withTax } from '../../../products/variant-functions';
import type { RelatedVariant } from '../../../products/variant-types';
import type { CartRules } from '../sale-cart';
import { findTax } from '../totals/line-totals';
import type { SellItem } from './sell-item';

type TaxStatus = TaxationType | undefined;

/**
 * Converts the prices of an item so that they match the cart: with tax if the cart's prices include tax, and without
 * tax otherwise. This is necessary if the merchant has changed the setting for prices with or without tax since the
 * cart was started. The customer pays the same amount either way.
 */
export function convertToCartPrices(item: SellItem, shop: PriceConfiguration, rules: CartRules): SellItem {
  const { variant, extras } = item;
  const { pricedBy = shop } = variant;
  const { priceConfiguration, taxes, register } = rules;
  if (!pricedBy.sellTaxStatus || isSameMode(pricedBy, priceConfiguration)) return item;

  const rate = findTax(variant, taxes, register)?.rate ?? 0;
  const change = (price: number) =>
    changeTaxStatus(price, rate, pricedBy.sellTaxStatus, priceConfiguration.sellTaxStatus);
  return {
    ...item,
    ...sellingPrices(item, change),
    extras: extras.map((extra) => ({ ...extra, price: change(extra.price) })),
    variant: { ...repriceVariant(variant, pricedBy, rules), pricedBy: priceConfiguration },
  };
}

/**
 * Converts the prices and the cost of a variant, for example from prices with tax to prices without tax. `from`
 * contains the old tax settings, and `rules` contains the new ones. If the product consists of several parts, such as a
 * gift basket, the parts are also converted. The result contains only the prices and the stock of the register's
 * location.
 */
export function repriceVariant<Variant extends RelatedVariant>(
  variant: Variant,
  from: PriceConfiguration,
  rules: CartRules,
): Variant {
  const { priceConfiguration: to, register, taxes } = rules;
  const row = findStockRow(register, variant);
  const tax = findTax(variant, taxes, register);
  const rate = tax?.rate ?? 0;
  const change = (price: number) => changeTaxStatus(price, rate, from.sellTaxStatus, to.sellTaxStatus);
  return {
    ...variant,
    ProductVariantToStockLocations: row
      ? [
          {
            ...row,
            ...sellingPrices(row, change),
            cost: changeTaxStatus(row.cost, rate, from.costTaxStatus, to.costTaxStatus),
            Tax: tax,
          },
        ]
      : [],
    Product: variant.Product && {
      ...variant.Product,
      VariantToComposites: variant.Product.VariantToComposites?.map((part) => ({
        ...part,
        ProductVariant: part.ProductVariant && repriceVariant(part.ProductVariant, from, rules),
      })),
    },
  };
}

function isSameMode(one: PriceConfiguration, other: PriceConfiguration): boolean {
  return one.sellTaxStatus === other.sellTaxStatus && one.costTaxStatus === other.costTaxStatus;
}

function changeTaxStatus(amount: number, rate: number, from: TaxStatus, to: TaxStatus): number {
  if (from === to) return amount;
  return withTax(from === TaxationType.INCLUSIVE ? withoutTax(amount, rate) : amount, rate, to);
}
