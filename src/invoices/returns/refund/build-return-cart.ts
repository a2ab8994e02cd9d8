import type {
  Cart,
  InvoiceVariant,
  InvoiceVariantDiscount,
  PriceMode,
  TrackDetail,
} from '../../../calc/pos-core/cart/cart-types';
import { noChecks } from '../../../calc/pos-core/cart/new-cart';
import { returnCartService } from '../../../calc/pos-core/cart/return-cart-service';
import { kindOfPromotion } from '../../../calc/pos-core/promotion/promotion-kinds';
import { PrecisionMath } from '../../../core/money/precision-math';
import type { RebornInvoice, RebornInvoiceVariant } from '../../reborn-invoice';
import { type ReturnedTrack, type ReturnedUnits, splitTracks } from './returned-units';

/**
 * Puts the returned products into a cart, so that the refund and its tax are calculated in the same way as a sale. The
 * ID of each cart line is the ID of the sold line. If a promotion made only some units of a line cheaper, the cart has
 * two lines with the same ID, one for each price.
 */
export function buildReturnCart(
  { saleType, sellTaxStatus, invoiceVariants }: RebornInvoice,
  units: readonly ReturnedUnits[],
  id: string,
): Cart {
  const priceMode = (saleType || 'Retail') as PriceMode;
  const empty = returnCartService.getNewCart(priceMode, sellTaxStatus, [], noChecks);
  const cart = units.reduce((before, returned) => {
    const line = invoiceVariants.find((sold) => sold.id === returned.lineId);
    return line ? addLine(before, line, returned) : before;
  }, empty);
  return { ...cart, id };
}

function addLine(
  cart: Cart,
  line: RebornInvoiceVariant,
  { quantity, promotionQuantity, tracks }: ReturnedUnits,
): Cart {
  const perUnit = line.type === 'package' ? (line.meta.packs[0]?.rate ?? 1) : 1;
  const [ordinary, cheaper] = splitTracks(tracks, quantity * perUnit);
  const parts = [
    { count: quantity, isCheaper: false, chosen: ordinary },
    { count: promotionQuantity, isCheaper: true, chosen: cheaper },
  ];
  return parts.reduce((before, { count, isCheaper, chosen }) => {
    if (count <= 0) return before;
    const serials = line.meta.trackType === 'serial' ? chosen.map(({ trackNo }) => trackNo) : [];
    const variant = atPaidPrice(line, isCheaper, chosen);
    return returnCartService.addReturnLineItem(before, variant, count, false, String(line.id), serials);
  }, cart);
}

/**
 * Turns a line of the sale into a line of the return's cart. The new line's unit price already includes the extras, the
 * promotions and the discount on the whole sale, so the app must not apply them again. The cart still subtracts the
 * line's own discount.
 */
function atPaidPrice(
  line: RebornInvoiceVariant,
  isCheaper: boolean,
  chosen: readonly ReturnedTrack[],
): InvoiceVariant {
  const { discounts, meta, taxConfig: tax } = line;
  const invoiceRate = discounts.find(({ type }) => type === 'Invoice')?.rate ?? 0;
  const left = PrecisionMath.subtract(1, invoiceRate);
  const promotions = discounts.filter(
    (discount) =>
      discount.type === 'Promotion' &&
      (isCheaper || kindOfPromotion(discount.meta?.promotion)?.discountedUnits !== 'some'),
  );
  const price = promotions.reduce(
    (before, { unitAmount }) => PrecisionMath.subtract(before, unitAmount),
    PrecisionMath.add(line.sellPrice, line.unitExtrasTotal),
  );
  return {
    name: line.name,
    sku: line.sku,
    variantId: line.variantId,
    quantity: Number(line.quantity),
    cost: Number(line.cost),
    manageStockLevel: line.manageStockLevel,
    sellPrice: PrecisionMath.multiply(price, left),
    discounts: discounts
      .filter(({ type }) => type === 'Product')
      .map(({ name, rate, total, unitAmount }): InvoiceVariantDiscount => ({
        name,
        rate,
        total,
        type: 'Product',
        amountType: 'Fixed',
        unitAmount: PrecisionMath.multiply(unitAmount, left),
      })),
    taxConfig: {
      ...tax,
      rate: Number(tax.rate),
      taxLines: tax.taxLines.map((taxLine) => ({ ...taxLine, rate: Number(taxLine.rate) })),
    },
    meta: {
      ...meta,
      extras: [],
      trackType: meta.trackType ?? undefined,
      trackDetails: meta.trackType === 'batch' ? chosenBatches(meta.trackDetails, chosen) : meta.trackDetails,
    },
  };
}

/**
 * Returns the chosen batches, each with the quantity that the customer brings back. `availableQuantity` is set to the
 * same value, so that the return can't include more units of the batch than that.
 */
export function chosenBatches(sold: readonly TrackDetail[], chosen: readonly ReturnedTrack[]): TrackDetail[] {
  return sold.flatMap((track) => {
    const quantity = chosen.find(({ trackNo }) => trackNo === track.trackNo)?.quantity ?? 0;
    return quantity > 0 ? [{ ...track, quantity, availableQuantity: quantity }] : [];
  });
}
