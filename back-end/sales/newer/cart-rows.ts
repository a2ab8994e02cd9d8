import type { CartLineItem } from '../../../src/calc/pos-core/cart/cart-types';
import { withSoldECards } from '../../../src/calc/pos-core/offline-stock/sold-e-cards';
import type {
  VariantToInvoice,
  VariantToInvoiceExtra,
} from '../../../src/calc/service-common/pos-invoice/invoice-row';
import {
  mapToCompositeVariantToInvoiceParts,
  mapToVariantToInvoicePacks,
  mapToVariantToInvoiceTrackingBatches,
  mapToVariantToInvoiceTrackingSerials,
  stockOf,
} from '../../../src/calc/service-common/pos-invoice/map-row-parts';
import type {
  ProductVariant,
  RecordedPromotion,
  VariantType,
} from '../../../src/calc/service-common/product/product-variant';
import { sum } from '../../amounts';
import type { Tax } from '../../sign-in/taxes';
import type { Merchant } from '../../state';
import type { SoldCart } from './read-newer-sale';

/**
 * Converts the lines of a cart into the lines of an invoice, and spreads the discount on the whole invoice over the
 * lines. If a product has been deleted since the sale, its details come from the cart instead of the catalogue.
 */
export function rowsOfCart(
  merchant: Merchant,
  { lineItems, discount }: SoldCart,
  products: readonly ProductVariant[],
): VariantToInvoice[] {
  return withSoldECards(lineItems).map((line, sno) => {
    const variant = products.find(({ id }) => id === line.variantId) ?? asSold(line);
    return toRow(merchant, line, sno, discount.rate, variant);
  });
}

function toRow(
  merchant: Merchant,
  line: CartLineItem,
  sno: number,
  invoiceRate: number,
  variant: ProductVariant,
): VariantToInvoice {
  const { quantity, tax, priceTaxExclusive: prices } = line;
  const own = line.discounts.find(({ type }) => type === 'Product');
  const promotion = promotionOf(line);
  const extras = line.extras.filter((extra) => extra.quantity > 0);
  const extrasTotal = sum(extras.map((extra) => extra.priceTaxExclusive.base * extra.quantity)) * quantity;
  const [left, withTax] = [1 - invoiceRate, 1 + tax.rate];
  const beforeInvoiceDiscount = line.totalWithoutTax - extrasTotal;
  const totalExclusive = beforeInvoiceDiscount * left;
  const costExclusive = prices.final * left;
  const taxRecord = merchant.taxes.find(({ id }) => id === tax.id) ?? taxOf(line);
  return {
    sno,
    sku: line.sku,
    name: line.name,
    quantity,
    originalPriceEx: prices.base,
    originalPriceInc: prices.base * withTax,
    availableLocationQuantity: stockOf(variant),
    costExclusive,
    costInclusive: costExclusive * withTax,
    discountRate: invoiceRate || (own?.rate ?? 0),
    priceAfterPromoOrDiscount: prices.final,
    totalExclusive,
    totalInclusive: totalExclusive * withTax,
    discount: (own?.total ?? 0) + beforeInvoiceDiscount * invoiceRate,
    taxAmount: totalExclusive * tax.rate,
    promotion,
    promotionQuantity: (promotion && line.promotionDetails[0]?.applicableQuantity) || quantity,
    productVariantId: line.variantId,
    type: variant.type,
    productType: variant.Product?.type,
    trackType: line.trackType ?? variant.trackType,
    taxId: taxRecord.id,
    taxJson: JSON.stringify(taxRecord),
    VariantToInvoiceExtras: extras.map((extra) => toExtra(merchant, line, extra, invoiceRate)),
    CompositeVariantToInvoiceParts:
      variant.type === 'composite' ? mapToCompositeVariantToInvoiceParts(variant) : [],
    VariantToInvoicePacks: variant.type === 'child' ? [] : mapToVariantToInvoicePacks(variant),
    VariantToInvoiceTracks: tracksOf(line, variant),
    VariantToInvoiceEcards: line.eCards.map(({ id, code }) => ({ code, ecardId: id })),
    CustomFieldsData: [],
    ...(line.unit && { WeightedVariantToInvoice: { unit: line.unit } }),
  };
}

function promotionOf({ discounts, promotionDetails }: CartLineItem): RecordedPromotion | undefined {
  const [details] = promotionDetails;
  // Return no promotion if it wasn't applied. At wholesale prices, for example, the line still contains the details of
  // its promotion, but has no discount of the type `Promotion`.
  if (!details || !discounts.some(({ type }) => type === 'Promotion')) return undefined;
  const { id, name, type, discountType, amount } = details;
  return { id, name, type, discountType, amount };
}

function toExtra(
  { catalogue }: Merchant,
  { quantity: lineQuantity, tax: { rate: taxRate } }: CartLineItem,
  extra: CartLineItem['extras'][number],
  invoiceRate: number,
): VariantToInvoiceExtra {
  const known = catalogue.extras.get(extra.id);
  const price = extra.priceTaxExclusive.base;
  const quantity = lineQuantity * extra.quantity;
  const left = price * (1 - invoiceRate);
  return {
    extraId: extra.id,
    name: extra.name,
    sku: extra.sku,
    // The product whose stock is lowered when the extra is sold, such as cheese for "extra cheese". Read this ID from
    // the catalogue. The ID in the cart is wrong if the extra isn't linked to a product.
    productVariantId: known?.variantId,
    rate: known?.rate ?? extra.rate,
    quantity,
    price,
    taxAmount: price * taxRate,
    taxAfterDiscount: left * taxRate,
    totalExclusive: left * quantity,
  };
}

/**
 * Returns the serial numbers or batches of a sold line. A pack has no stock of its own, so its serial numbers and
 * batches are those of the product inside the pack.
 */
function tracksOf(
  { trackDetails, trackType }: CartLineItem,
  variant: ProductVariant,
): VariantToInvoice['VariantToInvoiceTracks'] {
  const held = variant.type === 'package' ? variant.children?.[0] : variant;
  const row = held?.ProductVariantToStockLocations?.[0];
  const sold = trackDetails.filter(({ quantity }) => quantity > 0);
  const serials = sold.map(({ trackNo }) => trackNo);
  if ((trackType ?? variant.trackType) === 'serial')
    return mapToVariantToInvoiceTrackingSerials(serials, row);
  return mapToVariantToInvoiceTrackingBatches(sold, row);
}

/** Creates a product from the data in the cart, for products that are no longer in the catalogue. */
function asSold(line: CartLineItem): ProductVariant {
  const { variantId: id, sku, name, type, packs, composites, productType, trackType } = line;
  const kind: VariantType = type === 'package' || type === 'composite' ? type : 'child';
  const contents = kind === 'package' ? packs : composites;
  return {
    id,
    sku,
    name,
    type: kind,
    trackType,
    Product: { type: productType },
    children: contents.map((part) => ({
      id: part.variantId,
      sku: part.sku,
      name: part.name,
      type: 'child',
      VariantToPackages: [{ rate: part.rate ?? 1 }],
      VariantToComposites: [{ rate: part.rate }],
    })),
  };
}

/**
 * Rebuilds a tax from the data in the cart. This is needed if the merchant has deleted the tax since the product was
 * added to the cart.
 */
function taxOf({ tax: { id = 0, name = '', code = '', rate } }: CartLineItem): Tax {
  const whole = { id, name, rate: rate * 100 };
  return {
    ...whole,
    code,
    subtotal: whole.rate,
    TaxLines: [{ ...whole, taxId: id }],
    coumpoundTaxLineId: null,
    CoumpoundTax: null,
  };
}
