/*
 * Translates the cart's lines and rules into the input of `buildSellCart`. The settings for the
 * whole cart, including the general discount, go in once, while each line brings its own variant,
 * price, quantity and discount. On the way, selling prices that include tax are reduced to their
 * net value, and each variant gets one stock row, made for the register's stock location.
 */
import {
  buildSellCart,
  type SellCartInput,
  type SellCartLine,
} from '../../calc/pos-core/cart/build-sell-cart';
import type { Cart } from '../../calc/pos-core/cart/cart-types';
import { SellType, TaxationType } from '../../core/app-constants';
import { ProductType } from '../../core/app-enums';
import { PrecisionMath } from '../../core/money/precision-math';
import { mapTax, toOfflineProductVariant } from '../../offline/catalogue/to-offline-product-variant';
import type { ExtraLocation, OfflineStockRow } from '../../offline/catalogue/variant-types';
import { findStockRow } from '../stock-availability';
import { toTaxExclusivePrice, withoutTax } from '../unit-price';
import type { CartLine, ExtraEntry } from './cart-line';
import { findTax } from './line-totals';
import type { CartRules } from './sale-cart';
import { mapVariantToCartVariant } from './to-cart-variant';

/** What has been checked before a line came into the cart isn’t checked again. */
const noChecks = { allowInsufficientStock: true, allowCostGreaterThanPrice: true, discountLimit: 1 };

/** The cart that the newer back end records: a line for each line, in the same order. */
export function toLibraryCart(
  lines: readonly CartLine[],
  priceMode: SellType,
  discountShare: number,
  rules: CartRules,
): Cart {
  return buildSellCart(
    toSellCartInput(priceMode, discountShare, rules),
    lines.map((line) => toSellCartLine(line, rules)),
  );
}

export function toSellCartInput(
  priceMode: SellType,
  invoiceDiscount: number,
  { priceConfiguration, categories }: CartRules,
): SellCartInput {
  // Any status other than `INCLUSIVE` counts as exclusive, here and in `net` below.
  const isInclusive = priceConfiguration.sellTaxStatus === TaxationType.INCLUSIVE;
  return {
    priceMode,
    taxMode: isInclusive ? TaxationType.INCLUSIVE : TaxationType.EXCLUSIVE,
    categories,
    validationSettings: noChecks,
    invoiceDiscount,
  };
}

/**
 * Everything that the amounts of a line depend on. Its serial numbers, batches and codes are looked up
 * when the sale is paid.
 */
export function toSellCartLine(line: CartLine, rules: CartRules): SellCartLine {
  const { variant, quantity, discountPercentage, discountUpdated, extras } = line;
  const { taxes, register, priceConfiguration, categories, weightUnit } = rules;
  const tax = findTax(variant, taxes, register);
  // Takes the line's own tax out of a price that includes it: at 15 %, 115 becomes 100. Prices
  // without tax pass unchanged.
  const net = (price: number) =>
    priceConfiguration.sellTaxStatus === TaxationType.INCLUSIVE ? withoutTax(price, tax?.rate) : price;

  const stock = findStockRow(register, variant);
  // A variant without a stock row at this register still gets a row, with quantity and cost 0.
  // `noChecks` allows insufficient stock, so such a line can still be sold.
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
  // The variant's own stock locations are left out, because `row` takes their place below. Only
  // the extras chosen on this line go in, at their net prices.
  const sold = toOfflineProductVariant({
    ...variant,
    Product: variant.Product ?? { id: variant.productId, name: line.name, type: ProductType.SIMPLE },
    ProductVariantToStockLocations: [],
    VariantExtraLocations: extras.map((entry) => toExtraLocation(entry, net(entry.price), row)),
  });
  // A line with `discountUpdated` holds its share of the general discount in `discountPercentage`.
  // That share already goes in as `invoiceDiscount`, so sending it here too would take it off
  // twice. A line's own discount is in percent: 15 becomes a rate of 0.15.
  return {
    variant: mapVariantToCartVariant(
      { ...sold, productVariantToStockLocations: [row] },
      row,
      categories,
      weightUnit,
    ),
    price: net(line.price),
    quantity,
    extras,
    ...(!discountUpdated && discountPercentage > 0
      ? { discount: { rate: PrecisionMath.divide(discountPercentage, 100) } }
      : {}),
  };
}

function toExtraLocation(
  { id, name, extra }: ExtraEntry,
  price: number,
  { productVariantId, stockLocationId }: OfflineStockRow,
): ExtraLocation {
  // `id` and `name` come after the spread, so the entry's values win over those in `extra`.
  return { extraId: id, productVariantId, stockLocationId, price, Extra: { ...extra, id, name } };
}
