import type { CartLineItem, ContainedVariant } from '../cart/cart-types';
import { DiscountTypeConstant } from '../enums/cart-enums';
import type { InvoiceSnapshotLine, SnapshotPart } from './invoice-snapshot-types';

/**
 * Converts a cart line into a line of the receipt. `line.eCards` must contain only gift card codes that were sold,
 * because the receipt prints every code in this list.
 */
export function toSnapshotLine(line: CartLineItem): InvoiceSnapshotLine {
  const isPromotion = ({ type }: { type: DiscountTypeConstant }) => type === DiscountTypeConstant.Promotion;
  const promotion = line.discounts.find(isPromotion);
  const discount = line.discounts.find((entry) => !isPromotion(entry));
  // Leave out the serial numbers and batches that the cashier could have chosen, but that weren't sold.
  const soldTracks = line.trackDetails.filter(({ quantity }) => quantity !== 0);

  return {
    id: line.variantId,
    sku: line.sku,
    name: line.name,
    type: line.productType,
    quantity: line.quantity,
    price: line.priceTaxExclusive.base,
    priceAfterPromoOrDiscount: line.priceTaxExclusive.final,
    discountAmount: line.totalDiscount,
    discountRate: discount?.rate ?? 0,
    promotion: promotion && {
      id: promotion.id ?? 0,
      name: promotion.name,
      amount: promotion.total,
    },
    subtotal: line.subtotal,
    totalTaxExc: line.totalWithoutTax,
    taxAmount: line.totalTax,
    taxRate: line.tax.rate,
    total: line.total,
    weighted: line.unit ? { id: 0, unit: line.unit } : '',
    extras: line.extras.map(({ id, sku, name, price, quantity }, index) => ({
      id,
      sku,
      name,
      price,
      quantity,
      sno: index + 1,
      subtotal: line.subtotal,
      total: line.total,
    })),
    packs: line.packs.map((pack) => ({ ...partOf(line, pack), rate: pack.rate ?? 1 })),
    composites: line.composites.map((part) => partOf(line, part)),
    trackType: line.trackType,
    serials: soldTracks.map(({ id, trackNo }, index) => ({ id, sno: index + 1, trackNo })),
    batches: soldTracks.map(({ id, trackNo, quantity }, index) => ({
      id,
      sno: index + 1,
      trackNo,
      quantity,
    })),
    eCards: line.eCards,
    customFields: [],
  };
}

function partOf(line: CartLineItem, { id, name, rate = 1 }: ContainedVariant): SnapshotPart {
  return { id, name, quantity: line.quantity * rate };
}
