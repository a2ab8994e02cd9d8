import { VariantType } from '../../core/app-constants';
import { sellingPrices, withTax } from '../../products/variant-functions';
import type { CatalogProduct, Product, ProductVariant, RelatedVariant } from '../../products/variant-types';
import type { ExtraEntry } from '../../sale/cart/cart-line';
import { findTax } from '../../sale/cart/totals/line-totals';
import type { CartRules } from '../../sale/cart/sale-cart';
import type { SellItem } from '../../sale/cart/adding/sell-item';
import { mapProductToCartItem } from '../../sale/cart/adding/to-sell-item';
import { extraOptions } from '../../sale/choosers/extra-options';
import { oneOf } from '../../sale/choosers/one-of';
import { findStockRow } from '../../products/stock/stock-availability';
import type { QuotedLine } from '../quotation';

/**
 * A quoted line as if it were picked today, at today’s price; only its extras keep the price they were
 * quoted at. Undefined when the product, or one of those extras, is no longer offered.
 */
export function quotationLineToCartItem(
  { ProductVariant: variant, quantity, VariantToQuotationToExtras: quotedExtras = [] }: QuotedLine,
  rules: CartRules,
): SellItem | undefined {
  if (!variant?.Product) return undefined;
  const sold = withSellingPrices(variant, rules);
  const offered = extraOptions(variant, rules.register);
  const rate = findTax(variant, rules.taxes, rules.register)?.rate ?? 0;
  const extras = quotedExtras.flatMap(({ extraId, quantity, priceTaxExclusive }): ExtraEntry[] => {
    const option = offered.find(({ id }) => id === extraId);
    const price = withTax(priceTaxExclusive, rate, rules.priceConfiguration.sellTaxStatus);
    return option ? [{ ...option, quantity, price }] : [];
  });
  if (extras.length < quotedExtras.length) return undefined;

  const product = productOf(sold, variant.Product);
  return mapProductToCartItem(product, sold, rules.register, { ...oneOf(sold, product), quantity, extras });
}

/** With its prices at this location as the merchant shows them: quotations bring them without tax. */
function withSellingPrices<Variant extends RelatedVariant>(variant: Variant, rules: CartRules): Variant {
  const { priceConfiguration, register, taxes } = rules;
  const { sellTaxStatus, costTaxStatus } = priceConfiguration;
  const row = findStockRow(register, variant);
  const tax = findTax(variant, taxes, register);
  const rate = tax?.rate ?? 0;
  return {
    ...variant,
    ProductVariantToStockLocations: row
      ? [
          {
            ...row,
            ...sellingPrices(row, (price) => withTax(price, rate, sellTaxStatus)),
            cost: withTax(row.cost, rate, costTaxStatus),
            Tax: tax,
          },
        ]
      : [],
    Product: variant.Product && {
      ...variant.Product,
      VariantToComposites: variant.Product.VariantToComposites?.map((part) => ({
        ...part,
        ProductVariant: part.ProductVariant && withSellingPrices(part.ProductVariant, rules),
      })),
    },
  };
}

/** The product as far as the line needs it; a pack’s stock is that of its unit. */
function productOf(variant: ProductVariant, product: Product): CatalogProduct {
  const { VariantToPackages: links = [] } = variant;
  const units = variant.type === VariantType.Package ? links : [];
  return {
    ...product,
    ...variant.Product,
    ProductVariants: [
      variant,
      ...units.flatMap(({ ProductVariant: unit }) =>
        unit ? { ...unit, Product: product, VariantToPackages: links } : [],
      ),
    ],
  };
}
