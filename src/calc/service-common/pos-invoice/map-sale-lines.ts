import { kindOfPromotion } from '../../pos-core/promotion/promotion-kinds';
import { BadRequestException } from '../errors/base-error';
import { priceAfterPromotion } from '../product/product-arithmetic';
import type { ProductVariant, RecordedPromotion, Tax } from '../product/product-variant';
import { receiptFields } from './custom-field-data';
import type { VariantToInvoice, VariantToInvoiceExtra } from './invoice-row';
import {
  mapEcardsToInvoiceEcards,
  mapExtrasToVariantToInvoiceExtras,
  mapPackTracks,
  mapToCompositeVariantToInvoiceParts,
  mapToVariantToInvoicePacks,
  mapToVariantToInvoiceTrackingBatches,
  mapToVariantToInvoiceTrackingSerials,
  stockOf,
  taxText,
} from './map-row-parts';
import { posInvoiceCalculationService as money, promotedQuantity } from './pos-invoice-calculation-service';
import type { LegacySaleProduct } from './sale-request';

interface SaleTerms {
  readonly variants: readonly ProductVariant[];
  readonly taxes: readonly Tax[];
  readonly taxation: string;
  readonly weightUnit: string;
}

/**
 * Converts the lines of a sale into the rows of an invoice. First calculates the price of each row, then divides the
 * invoice discount among the rows.
 */
export function mapVariantToInvoicesForSellPos(
  lines: readonly LegacySaleProduct[],
  variants: readonly ProductVariant[],
  taxes: readonly Tax[],
  taxation: string,
  weightUnit: string,
  discountAmount = 0,
  discountType?: string | null,
): VariantToInvoice[] {
  const terms = { variants, taxes, taxation, weightUnit };
  const rows = lines.map((line, sno) => toRow(line, sno, terms));
  const rate = money.calculateDiscountRateForProduct(
    money.calculateSubtotalTaxExclusive(rows),
    money.calculateTotalTax(rows),
    taxation,
    discountAmount,
    discountType,
  );
  return rate > 0 ? rows.map((row) => discountRow(row, rate)) : rows;
}

function toRow(line: LegacySaleProduct, sno: number, terms: SaleTerms): VariantToInvoice {
  const { taxation, taxes } = terms;
  const variant = terms.variants.find(({ sku }) => sku === line.sku);
  if (!variant) throw new BadRequestException(`product with sku: ${line.sku} is not found`);
  const stockRow = variant.ProductVariantToStockLocations?.[0];
  const tax = taxes.find(({ id }) => id === stockRow?.taxId);
  const taxRate = money.divide(tax?.rate, 100);
  const discountRate = Math.min(1, money.divide(line.discountPercentage, 100));

  const promotion = promotionOf(line, variant);
  const price = soldPrice(line, promotion, discountRate);
  const sold = { ...line, initPrice: line.price, price, promotion };
  const { quantity } = line;
  const originalPriceEx = money.calculateProductCostExclusive(taxation, line, taxRate);
  const totalExclusive = money.calculateProductTotalExclusive(taxation, sold, taxRate);
  const totalInclusive = money.calculateProductTotalInclusive(taxation, sold, taxRate);
  return {
    sno,
    sku: line.sku,
    name: line.name,
    quantity,
    originalPriceEx,
    originalPriceInc: money.calculateProductCostInclusive(taxation, line, taxRate),
    availableLocationQuantity: stockOf(variant),
    costExclusive: money.calculateProductCostExclusive(taxation, sold, taxRate),
    costInclusive: money.calculateProductCostInclusive(taxation, sold, taxRate),
    discountRate,
    priceAfterPromoOrDiscount: price,
    totalExclusive,
    totalInclusive,
    packCost: packCost(variant),
    discount: money.multiply(discountRate, money.multiply(quantity, originalPriceEx)),
    taxAmount: money.subtract(totalInclusive, totalExclusive),
    promotion,
    promotionQuantity: promotedQuantity(line),
    productVariantId: variant.id,
    type: variant.type,
    productType: variant.Product?.type,
    trackType: variant.trackType,
    taxId: tax?.id,
    taxJson: taxText(tax),
    VariantToInvoiceExtras: mapExtrasToVariantToInvoiceExtras(
      line.extras ?? [],
      variant.VariantExtraLocations ?? [],
      taxation,
      stockRow?.taxId,
      taxes,
      quantity,
    ),
    CompositeVariantToInvoiceParts:
      variant.type === 'composite' ? mapToCompositeVariantToInvoiceParts(variant) : [],
    VariantToInvoicePacks: variant.type === 'child' ? [] : mapToVariantToInvoicePacks(variant),
    VariantToInvoiceTracks: tracksOf(line, variant),
    VariantToInvoiceEcards: variant.Product?.type === 'ecard' ? mapEcardsToInvoiceEcards(line, variant) : [],
    CustomFieldsData: receiptFields(variant.CustomFieldsData),
    ...(variant.isWeightedScale && { WeightedVariantToInvoice: { unit: terms.weightUnit } }),
  };
}

/**
 * Returns the promotion that the app sent with a line. If the app sent none, returns the promotion of the product,
 * unless that promotion has a condition, such as "buy 2, get 1 free".
 */
function promotionOf(line: LegacySaleProduct, { promotion }: ProductVariant): RecordedPromotion | undefined {
  if (!line.promotion && kindOfPromotion(promotion)?.isUnconditional) line.promotion = promotion;
  return line.promotion ?? undefined;
}

/**
 * Returns the unit price after the line's own discount and the promotion. Ignores `promotion` if it wasn't applied to
 * this line at the time of the sale.
 */
function soldPrice(
  { price, promotionId }: LegacySaleProduct,
  promotion: RecordedPromotion | undefined,
  discountRate: number,
): number {
  const isApplied = promotion && promotionId && Number(promotionId) === Number(promotion.id);
  const promoted = isApplied ? priceAfterPromotion(price, promotion) : price;
  return discountRate === 0 ? promoted : money.multiply(promoted, money.subtract(1, discountRate));
}

/** Returns the cost of all units inside a pack, or `undefined` if the variant isn't a pack. */
function packCost({
  sku,
  children = [],
  ProductVariantToStockLocations,
}: ProductVariant): number | undefined {
  const unit = children.find(({ type, packSku }) => type === 'child' && packSku === sku);
  const link = unit?.VariantToPackages?.find(({ packageVariantId }) => packageVariantId === unit.packId);
  if (!unit || !link) return undefined;
  const locationId = ProductVariantToStockLocations?.[0]?.stockLocationId;
  const row = unit.ProductVariantToStockLocations?.find(
    ({ stockLocationId }) => stockLocationId === locationId,
  );
  return Number(row?.cost ?? 0) * link.rate;
}

function tracksOf(
  line: LegacySaleProduct,
  variant: ProductVariant,
): VariantToInvoice['VariantToInvoiceTracks'] {
  const row = variant.ProductVariantToStockLocations?.[0];
  return [
    ...(variant.type === 'package' ? mapPackTracks(line, variant) : []),
    ...(variant.trackType === 'serial' ? mapToVariantToInvoiceTrackingSerials(line.serials ?? [], row) : []),
    ...(variant.trackType === 'batch' ? mapToVariantToInvoiceTrackingBatches(line.batches ?? [], row) : []),
  ];
}

/**
 * Takes the invoice discount off the unit price, the tax and the total of an invoice line. The new total isn't simply
 * the unit price times the quantity, because a promotion may make only some of the units cheaper.
 */
function discountRow(row: VariantToInvoice, rate: number): VariantToInvoice {
  const share = money.subtract(1, rate);
  const afterDiscount = (amount: number) => money.multiply(amount, share);
  const [totalExclusive, taxAmount] = [afterDiscount(row.totalExclusive), afterDiscount(row.taxAmount)];
  return {
    ...row,
    VariantToInvoiceExtras: row.VariantToInvoiceExtras.map((extra) => discountExtra(extra, rate)),
    discountRate: rate,
    discount: money.multiply(row.totalExclusive, rate),
    costExclusive: afterDiscount(row.costExclusive),
    costInclusive: afterDiscount(row.costInclusive),
    totalExclusive,
    taxAmount,
    totalInclusive: money.add(totalExclusive, taxAmount),
  };
}

function discountExtra(extra: VariantToInvoiceExtra, rate: number): VariantToInvoiceExtra {
  const { price, quantity, taxAmount } = extra;
  const figures = mapCostAndTaxAfterDiscount(rate, price, price * quantity, taxAmount, quantity);
  return { ...extra, ...figures, taxAfterDiscount: figures.taxAmount, taxAmount };
}

/**
 * Takes an invoice discount off a price and its tax. `rate` is a fraction, such as 0.1 for 10 %. `unitPrice` and
 * `total` don't include tax.
 */
export function mapCostAndTaxAfterDiscount(
  rate: number,
  unitPrice: number,
  total: number,
  unitTax: number,
  quantity: number,
) {
  const share = money.subtract(1, rate);
  const costExclusive = money.multiply(unitPrice, share);
  const taxAmount = money.multiply(unitTax, share);
  const costInclusive = money.add(costExclusive, taxAmount);
  return {
    costExclusive,
    discount: money.multiply(total, rate),
    totalExclusive: money.multiply(costExclusive, quantity),
    taxAmount,
    costInclusive,
    totalInclusive: money.multiply(costInclusive, quantity),
  };
}
