import { TaxationType, VariantType } from '../../core/app-constants';
import type { PriceConfiguration } from '../../core/settings/tax-service';
import { withTax } from '../../products/variant-functions';
import type { CatalogProduct, Product, ProductVariant } from '../../products/variant-types';
import { repriceVariant } from '../../sale/cart/adding/convert-to-cart-prices';
import type { SellItem } from '../../sale/cart/adding/sell-item';
import { mapProductToCartItem } from '../../sale/cart/adding/to-sell-item';
import type { ExtraEntry } from '../../sale/cart/cart-line';
import type { CartRules } from '../../sale/cart/sale-cart';
import { findTax } from '../../sale/cart/totals/line-totals';
import { chooseOne } from '../../sale/choosers/choose-one';
import { extraOptions } from '../../sale/choosers/extra-options';
import type { QuotedLine } from '../quotation';

/** The back end sends the products of a quotation with prices and costs without tax. */
const untaxed: PriceConfiguration = {
  sellTaxStatus: TaxationType.EXCLUSIVE,
  costTaxStatus: TaxationType.EXCLUSIVE,
};

/**
 * Converts a quoted line to a cart item at today's price, as if the cashier had just added the product. Only the extras
 * keep their quoted prices. Returns `undefined` if the product or one of its extras isn't offered any more.
 */
export function quotationLineToCartItem(
  { ProductVariant: variant, quantity, VariantToQuotationToExtras: quotedExtras = [] }: QuotedLine,
  rules: CartRules,
): SellItem | undefined {
  if (!variant?.Product) return undefined;
  const sold = repriceVariant(variant, untaxed, rules);
  const offered = extraOptions(variant, rules.register);
  const rate = findTax(variant, rules.taxes, rules.register)?.rate ?? 0;
  const extras = quotedExtras.flatMap(({ extraId, quantity, priceTaxExclusive }): ExtraEntry[] => {
    const option = offered.find(({ id }) => id === extraId);
    const price = withTax(priceTaxExclusive, rate, rules.priceConfiguration.sellTaxStatus);
    return option ? [{ ...option, quantity, price }] : [];
  });
  if (extras.length < quotedExtras.length) return undefined;

  const product = productOf(sold, variant.Product);
  return mapProductToCartItem(product, sold, rules.register, {
    ...chooseOne(sold, product),
    quantity,
    extras,
  });
}

/**
 * Returns the product with the quoted variant. If this variant is a pack, such as a six-pack, the result also contains
 * the variant of the single unit, because the stock is counted in single units.
 */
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
