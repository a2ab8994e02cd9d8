import { buildSellCart, type SellCartLine } from '../../../calc/pos-core/cart/build-sell-cart';
import type { Cart } from '../../../calc/pos-core/cart/cart-types';
import { noChecks } from '../../../calc/pos-core/cart/new-cart';
import { TaxationType } from '../../../core/app-constants';
import { ProductType } from '../../../core/app-enums';
import { PrecisionMath } from '../../../core/money/precision-math';
import { findStockRow } from '../../../products/stock/stock-availability';
import { mapTax, toOfflineProductVariant } from '../../../products/to-offline-product-variant';
import { toTaxExclusivePrice, withoutTax } from '../../../products/unit-price';
import type { ExtraLocation, OfflineStockRow } from '../../../products/variant-types';
import { mapVariantToCartVariant } from '../adding/to-cart-variant';
import type { CartLine, ExtraEntry } from '../cart-line';
import type { CartRules, SaleCart } from '../sale-cart';
import { getDiscountShare } from './general-discount';
import { findTax } from './line-totals';

/**
 * Values that are only needed when the cart is stored as a sale, not when its amounts are calculated. `id` is the ID of
 * the sale.
 */
export interface PaidDetails {
  readonly id?: string;
  /**
   * Adds the serial numbers, batches and gift card codes of the cart line `line` to `sold`, and returns the result.
   * `sold` is the same line in the format of the calculation library.
   */
  readonly complete?: (sold: SellCartLine, line: CartLine) => SellCartLine;
}

/**
 * Converts a cart to the format of the calculation library (`src/calc/pos-core`). The back end's newer API for sales
 * uses the same format, so the app also sends the result to this API. The lines stay in the same order, because callers
 * find the amounts of a line by its position.
 */
export function toLibraryCart(
  { lines, priceMode, promotionGroups }: Pick<SaleCart, 'lines' | 'priceMode' | 'promotionGroups'>,
  rules: CartRules,
  { id, complete = (sold) => sold }: PaidDetails = {},
): Cart {
  const isInclusive = rules.priceConfiguration.sellTaxStatus === TaxationType.INCLUSIVE;
  return buildSellCart(
    {
      id,
      priceMode,
      taxMode: isInclusive ? TaxationType.INCLUSIVE : TaxationType.EXCLUSIVE,
      validationSettings: noChecks,
      invoiceDiscount: getDiscountShare(lines),
      promotionGroups,
    },
    lines.map((line) => complete(toSellCartLine(line, rules), line)),
  );
}

function toSellCartLine(line: CartLine, rules: CartRules): SellCartLine {
  const { variant, quantity, discountPercentage, discountUpdated, extras } = line;
  const { taxes, register, priceConfiguration, categories, weightUnit } = rules;
  const tax = findTax(variant, taxes, register);
  const net = (price: number) =>
    priceConfiguration.sellTaxStatus === TaxationType.INCLUSIVE ? withoutTax(price, tax?.rate) : price;

  const stock = findStockRow(register, variant);
  const row: OfflineStockRow = {
    id: stock?.id ?? 0,
    productVariantId: variant.id,
    stockLocationId: register.stockLocationId,
    quantity: stock?.quantity ?? 0,
    retailPrice: net(line.retailPrice),
    wholeSalePrice: net(line.wholeSalePrice),
    cost: toTaxExclusivePrice(stock?.cost ?? 0, priceConfiguration, variant, 'cost'),
    tax: tax && mapTax(tax),
  };
  const sold = toOfflineProductVariant({
    ...variant,
    Product: variant.Product ?? { id: variant.productId, name: line.name, type: ProductType.SIMPLE },
    ProductVariantToStockLocations: [],
    VariantExtraLocations: extras.map((entry) => toExtraLocation(entry, net(entry.price), row)),
  });
  return {
    variant: mapVariantToCartVariant(
      { ...sold, productVariantToStockLocations: [row] },
      row,
      categories,
      weightUnit,
    ),
    price: net(line.price),
    quantity,
    promotion: line.promotionPayload,
    extras,
    ...(!discountUpdated && discountPercentage > 0
      ? { discount: { rate: PrecisionMath.divide(discountPercentage, 100) } }
      : {}),
  };
}

export function toExtraLocation(
  { id, name, extra }: ExtraEntry,
  price: number,
  { productVariantId, stockLocationId }: Pick<OfflineStockRow, 'productVariantId' | 'stockLocationId'>,
): ExtraLocation {
  return { extraId: id, productVariantId, stockLocationId, price, Extra: { ...extra, id, name } };
}
