/*
 * Turns short cart lines, each with an SKU and a quantity, into a full cart by way of the app's
 * own cart builder. For each line, the catalogue entry is looked up and copied into the shape that
 * the cart code expects, with prices and stock of one location. Promotions, extras, parts and
 * packs are resolved in the same step. An SKU that can't be sold at the location stops the whole
 * cart with an error.
 */
import { buildSellCart, type SellCartLine } from '../../src/calc/pos-core/cart/build-sell-cart';
import type { Cart, CartVariant, ContainedVariant, PriceMode } from '../../src/calc/pos-core/cart/cart-types';
import { noChecks } from '../../src/calc/pos-core/cart/new-cart';
import type { Promotion as CartPromotion } from '../../src/calc/pos-core/promotion/promotion-types';
import type { Variant } from '../catalogue/catalogue-types';
import { categoryPath } from '../catalogue/category-path';
import { activePromotionsOf } from '../catalogue/records';
import type { Merchant } from '../state';
import { cartTax } from './newer/cart-tax';

/**
 * A cart line that names its product by SKU. `demoCart` replaces the SKU with the full variant.
 */
export type DemoCartLine = Omit<SellCartLine, 'variant'> & { readonly sku: string };

interface DemoCartTerms {
  readonly id?: string;
  /** The discount on the whole invoice as a fraction: 0.1 is 10 %. */
  readonly invoiceDiscount?: number;
  readonly priceMode?: PriceMode;
}

/**
 * Creates a cart from the merchant's catalogue, using the same code as the app. Demo sales and tests use such carts.
 */
export function demoCart(
  merchant: Merchant,
  locationId: number,
  lines: readonly DemoCartLine[],
  { id, invoiceDiscount, priceMode = 'Retail' }: DemoCartTerms = {},
): Cart {
  return buildSellCart(
    {
      priceMode,
      taxMode: merchant.prices.sellTaxation,
      validationSettings: noChecks,
      id,
      invoiceDiscount,
    },
    lines.map(({ sku, ...line }) => ({ ...line, variant: cartVariant(merchant, locationId, sku) })),
  );
}

function cartVariant(merchant: Merchant, locationId: number, sku: string): CartVariant {
  const { catalogue, weighedProducts } = merchant;
  // If several variants share the SKU, the first one is used.
  const variant = catalogue.withSku(sku).map((id) => catalogue.variant(id))[0];
  const product = variant && catalogue.product(variant.productId);
  const row = variant?.stock.find((candidate) => candidate.locationId === locationId);
  // The three cases share one message: an unknown SKU, a variant without its product, and a
  // product without a stock row at this location.
  if (!variant || !product || !row) throw new Error(`SKU ${sku} isn't sold at location ${locationId}.`);
  const tax = cartTax(catalogue.taxOf(row));
  // For a pack, the serial and batch numbers are read from the stock of the unit inside it. Other
  // products use their own stock. Without a stock row the list is empty.
  const unit = variant.pack && catalogue.variant(variant.pack.unitId);
  const tracks = (unit ?? variant).stock.find((held) => held.locationId === locationId)?.tracks ?? [];
  return {
    variantId: variant.id,
    sku,
    name: variant.name,
    productName: product.name,
    productId: product.id,
    imageUrl: variant.pictureUrl ?? '',
    categoryIds: categoryPath(catalogue.categories, product.categoryId),
    availableQuantity: catalogue.quantityAt(variant, locationId),
    retailPrice: row.retailPrice,
    wholesalePrice: row.wholesalePrice,
    cost: row.cost,
    tax,
    promotions: promotionsOf(merchant, variant, locationId),
    productType: product.type,
    type: variant.type,
    trackType: variant.trackType ?? undefined,
    trackDetails: tracks.map(({ id, trackNo, quantity }) => ({
      id,
      trackNo,
      availableQuantity: quantity,
      quantity: 0,
    })),
    extras: variant.extras
      .filter((extra) => extra.locationId === locationId)
      .flatMap(({ extraId, price }) => {
        // An extra that is missing from the catalogue is left out. The others are taxed like the
        // product they belong to.
        const extra = catalogue.extras.get(extraId);
        return extra ? { id: extraId, name: extra.name, rate: extra.rate, price, tax } : [];
      }),
    composites: product.parts.flatMap(({ variantId, rate }) => contained(catalogue.variant(variantId), rate)),
    packs: variant.pack ? contained(unit, variant.pack.rate) : [],
    eCards: variant.eCards.filter(({ isSold }) => !isSold).map(({ id, code }) => ({ id, code })),
    unit: variant.isWeightedScale ? weighedProducts.unit : '',
    isSellable: variant.isSellable,
    manageStockLevel: variant.manageStockLevel,
  };
}

/**
 * Returns a list with at most one promotion, because the app applies only the first promotion that is valid at the
 * location.
 */
function promotionsOf({ catalogue }: Merchant, variant: Variant, locationId: number): CartPromotion[] {
  // An empty list of locations means that the promotion is valid everywhere.
  const promotion = activePromotionsOf(catalogue, variant).find(
    ({ locationIds }) => locationIds.length === 0 || locationIds.includes(locationId),
  );
  if (!promotion) return [];
  // The cart knows only two types of discount, so every type except `fixed` becomes `percentage`.
  // Code that needs the original type must read it from the catalogue.
  const { discountType, endDate } = promotion;
  return [
    {
      ...promotion,
      discountType: discountType === 'fixed' ? 'fixed' : 'percentage',
      endDate: endDate ?? '',
    },
  ];
}

/**
 * Describes a product inside a pack or a composite product. A missing variant gives an empty list,
 * so `flatMap` drops this part and the rest of the product stays usable.
 */
function contained(variant: Variant | undefined, rate: number): ContainedVariant[] {
  if (!variant) return [];
  const { id, productId, name, sku, type } = variant;
  return [{ id, variantId: id, productId, name, sku, type, rate, availableQuantity: 0 }];
}
