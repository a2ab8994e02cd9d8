import { kindOfPromotion } from '../../../calc/pos-core/promotion/promotion-kinds';
import type { TrackType } from '../../../core/app-constants';
import type { LegacyInvoiceLine, LegacyPosInvoice } from '../../../receipts/record/legacy-pos-invoice';
import type { RebornInvoice, RebornInvoiceVariant } from '../../reborn-invoice';
import type { ReturnedTrack } from '../refund/returned-units';
import {
  olderReturnedUnits,
  olderSoldUnits,
  returnedUnits,
  soldUnits,
} from '../refund/units-kept-by-customer';
import type { ReturnExtra } from './return-line';

/**
 * The products on an invoice. The back end's older and newer APIs send them in different formats, and the app converts
 * both formats to this one. Quantities are positive, even on returns.
 */
export interface InvoiceProducts {
  readonly lines: readonly ProductLine[];
  readonly groups: readonly ProductGroup[];
}

export interface ProductLine {
  readonly id: number;
  readonly sno: number;
  /**
   * The position of the line in the sale. Don't use it alone to find the sold line of a returned product; compare the
   * SKU too. Some returns contain the line's position in the return instead.
   */
  readonly positionInSale: number;
  readonly sku: string;
  readonly name: string;
  readonly quantity: number;
  /**
   * The price of one unit after the discount that the cashier gave on the line, but before promotions such as "buy two,
   * get one free". If a sale has several lines with the same product, the app compares prices to find out which line
   * was returned. Prices from the back end's older API include tax; prices from the newer API don't.
   */
  readonly price: number;
  readonly extras: readonly ReturnExtra[];
  /**
   * The number of pieces in a pack, such as 6 for a pack of six bottles. `undefined` for any other product, even for a
   * gift basket that contains a pack.
   */
  readonly packRate?: number;
  readonly tracksPerUnit: number;
  readonly weightUnit: string;
  readonly trackType?: TrackType;
  readonly tracks: readonly ReturnedTrack[];
  readonly isDigital: boolean;
}

export interface ProductGroup {
  readonly id: number | string;
  readonly x: readonly NamedUnits[];
  readonly y: readonly NamedUnits[];
}

interface NamedUnits {
  readonly sno: number;
  readonly quantity: number;
}

export function productsOfOlderInvoice(invoice: LegacyPosInvoice, isReturn = false): InvoiceProducts {
  return {
    lines: invoice.VariantToInvoices.map((line) => olderLine(line, isReturn)),
    groups: groupsOf(invoice.promotionGroups),
  };
}

export function productsOfInvoice(invoice: RebornInvoice, isReturn = false): InvoiceProducts {
  return {
    lines: invoice.invoiceVariants.map((line, sno) => newerLine(line, sno, isReturn)),
    groups: groupsOf(invoice.promotionGroups),
  };
}

function olderLine(line: LegacyInvoiceLine, isReturn: boolean): ProductLine {
  const { VariantToInvoiceTracks: tracks = [], VariantToInvoicePacks: packs = [] } = line;
  // `VariantToInvoiceExtras` contains the extras of the whole line. To get the extras of one unit, divide their
  // quantities by the number of units.
  const units = Math.abs(line.quantity || (line.promotionQuantity ?? 0)) || 1;
  const packRate = line.type === 'package' ? packs[0]?.rate : undefined;
  return {
    id: line.id ?? 0,
    sno: line.sno,
    positionInSale: line.sno,
    sku: line.sku,
    name: line.name,
    quantity: isReturn ? olderReturnedUnits(line) : olderSoldUnits(line),
    price: line.unitPriceDiscountedTaxInclusive || (line.costInclusive ?? 0),
    extras: (line.VariantToInvoiceExtras ?? []).map(({ name, quantity, price, taxAmount = 0 }) => ({
      name,
      quantity: Math.abs(quantity) / units,
      price: price + taxAmount,
    })),
    packRate,
    tracksPerUnit: packRate || 1,
    weightUnit: line.WeightedVariantToInvoice?.unit ?? '',
    trackType: tracks[0]?.trackType,
    tracks: tracks.map(({ trackNo, quantity }) => ({ trackNo, quantity: Math.abs(quantity) })),
    isDigital: (line.VariantToInvoiceEcards ?? []).length > 0,
  };
}

function newerLine(line: RebornInvoiceVariant, sno: number, isReturn: boolean): ProductLine {
  const { meta, taxConfig } = line;
  const packRate = line.type === 'package' ? meta.packs[0]?.rate : undefined;
  return {
    id: line.id,
    sno,
    positionInSale: line.serialNumber,
    sku: line.sku,
    name: line.name,
    quantity: isReturn ? returnedUnits(line) : soldUnits(line),
    price: ordinaryPrice(line),
    extras: meta.extras.map(({ name, quantity, priceTaxExclusive: { base } }) => ({
      name,
      quantity,
      price: Number(base) * (1 + Number(taxConfig.rate)),
    })),
    packRate,
    tracksPerUnit: packRate || 1,
    weightUnit: meta.unit,
    trackType: meta.trackType ?? undefined,
    tracks: meta.trackDetails
      .map(({ trackNo, quantity }) => ({ trackNo, quantity: Math.abs(quantity) }))
      .filter(({ quantity }) => quantity > 0),
    isDigital: meta.eCards.length > 0,
  };
}

function ordinaryPrice({ sellPrice, discounts }: RebornInvoiceVariant): number {
  return discounts
    .filter(
      ({ type, meta }) => type !== 'Invoice' && kindOfPromotion(meta?.promotion)?.discountedUnits !== 'some',
    )
    .reduce((price, { unitAmount }) => price - Number(unitAmount), Number(sellPrice));
}

type Entries = readonly { readonly lineItemId: number | string; readonly quantity: number }[];

function groupsOf(
  groups: readonly {
    readonly id?: number | string;
    readonly xLineItemQuantities: Entries;
    readonly yLineItemQuantities: Entries;
  }[] = [],
): ProductGroup[] {
  const unitsIn = (entries: Entries) =>
    entries.map(({ lineItemId, quantity }) => ({ sno: Number(lineItemId), quantity }));
  return groups.map(({ id = '', xLineItemQuantities: x, yLineItemQuantities: y }) => ({
    id,
    x: unitsIn(x),
    y: unitsIn(y),
  }));
}
