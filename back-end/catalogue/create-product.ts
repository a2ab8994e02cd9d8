/*
 * Turns the fields of a product form into a catalogue entry: one product and its one variant,
 * linked by ID. The input is checked first, then `stockRow` builds one stock row for each location
 * sent and converts its prices to their form without tax. The product is added to the catalogue
 * last, so a refusal at an earlier step adds nothing.
 */
import { isFields, listOf, numberOf, textOf, type Fields } from '../http/fields';
import { refuse } from '../http/request';
import type { Merchant } from '../state';
import type { Product, StockRow, Variant } from './catalogue-types';
import { withoutTax } from './prices';

/**
 * Creates the product that a cashier has entered in the app. The app can't create sets, gift cards or products with
 * several variants, so this function refuses them.
 */
export function createProduct(merchant: Merchant, body: Fields): Product {
  const { catalogue } = merchant;
  const [given, ...more] = listOf(body.ProductVariants).filter(isFields);
  if (!given || more.length > 0 || body.type !== 'simple') refuse(400, 'One simple product is expected.');
  const name = textOf(body.name)?.trim() || refuse(400, 'The name is missing.');
  const sku = textOf(given.sku)?.trim() || refuse(400, 'The SKU is missing.');
  if (catalogue.withSku(sku).length > 0) refuse(409, `The SKU ${sku} is taken.`);

  // Both IDs are drawn before the objects are built, because the variant holds `productId` and the
  // product lists `variantId`.
  const [productId, variantId] = [catalogue.nextId(), catalogue.nextId()];
  const now = new Date().toISOString();
  const variant: Variant = {
    id: variantId,
    productId,
    name: textOf(given.name)?.trim() || name,
    sku,
    barCode: textOf(given.barCode) ?? null,
    type: 'child',
    trackType: null,
    isSellable: given.isSellable !== false,
    isWeightedScale: given.isWeightedScale === true,
    manageStockLevel: given.manageStockLevel === true,
    attributes: [],
    pictureUrl: null,
    createdAt: now,
    updatedAt: now,
    stock: listOf(given.ProductVariantToStockLocations)
      .filter(isFields)
      .map((row) => stockRow(merchant, row)),
    extras: [],
    eCards: [],
  };
  const product: Product = {
    id: productId,
    name,
    type: 'simple',
    categoryId: numberOf(body.categoryId) ?? null,
    options: [],
    parts: [],
    pictureUrl: null,
    variantIds: [variantId],
  };
  catalogue.add(product, [variant]);
  return product;
}

function stockRow({ locations, taxes, prices }: Merchant, row: Fields): StockRow {
  const locationId = numberOf(row.stockLocationId);
  // A row that names no tax falls back to the tax in the merchant's price settings.
  const taxId = numberOf(row.taxId) ?? prices.taxId;
  const tax = taxes.find(({ id }) => id === taxId) ?? refuse(400, 'Unknown tax.');
  // `some` already fails for a missing ID. The second test tells the compiler that `locationId` is
  // a number from here on.
  if (!locations.some(({ id }) => id === locationId) || locationId === undefined)
    refuse(400, 'Unknown location.');
  const retailPrice = numberOf(row.retailPrice);
  if (retailPrice === undefined || retailPrice < 0) refuse(400, 'The price must be a number.');
  const quantity = numberOf(row.quantity) ?? 0;
  // With tax-inclusive selling prices and a rate of 15, a price of 34.5 is stored as 34.5 / 1.15 =
  // 30. The cost follows its own setting, `costTaxation`, so it may be converted differently from
  // the prices.
  return {
    locationId,
    quantity,
    initialQuantity: quantity,
    retailPrice: withoutTax(retailPrice, prices.sellTaxation, tax.rate),
    wholesalePrice: withoutTax(numberOf(row.wholeSalePrice) ?? 0, prices.sellTaxation, tax.rate),
    cost: withoutTax(numberOf(row.cost) ?? 0, prices.costTaxation, tax.rate),
    taxId,
    tracks: [],
  };
}
