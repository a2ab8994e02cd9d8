import type { CartLineItem } from '../../../calc/pos-core/cart/cart-types';
import { returnCartService } from '../../../calc/pos-core/cart/return-cart-service';
import type { LegacyPosInvoice } from '../../../receipts/record/legacy-pos-invoice';
import type { Register } from '../../../registers/register-types';
import { isNewer, type RebornInvoice } from '../../reborn-invoice';
import { buildReturnCart, chosenBatches } from '../refund/build-return-cart';
import type { ReturnedUnits } from '../refund/returned-units';
import type { SoldInvoice } from '../refund/sold-invoice';
import type { RefundAllocation } from './allocate-refund';
import { newUlid } from './ulid';

/**
 * The request that stores a return in the back end. If the back end doesn't answer, the app sends exactly the same
 * request again.
 */
export interface ReturnRequest {
  readonly toNewerBackEnd: boolean;
  readonly registerId: number;
  readonly body: object;
}

export interface ReturnToSend {
  readonly units: readonly ReturnedUnits[];
  readonly groupIds: ReadonlySet<number | string>;
  readonly allocations: readonly RefundAllocation[];
  /** The register from which the refund is paid: the one that this device is using. */
  readonly register: Pick<Register, 'id' | 'shiftId'>;
  /** The register on which the products were sold. */
  readonly sellRegister: Pick<Register, 'stockLocationId'>;
  readonly userId: number;
  /**
   * The ID of the return. If the app sends the return twice, the back end's newer API recognises the return by this ID
   * and stores it only once.
   */
  readonly cartId: string;
}

export function buildReturnRequest(sold: SoldInvoice, back: ReturnToSend): ReturnRequest {
  const toNewerBackEnd = isNewer(sold);
  const body = toNewerBackEnd ? newerBody(sold.sellInvoice, back) : olderBody(sold.sale, back);
  return { toNewerBackEnd, registerId: back.register.id, body };
}

/** Builds the request for the back end's older API, in which quantities and amounts are negative. */
function olderBody(sale: LegacyPosInvoice, { units, groupIds, allocations, userId }: ReturnToSend) {
  return {
    saleInvoiceId: sale.id,
    products: units.flatMap((returned) => olderProduct(sale, returned)),
    payments: allocations.map(({ PaymentMethod, amount }) => ({ PaymentMethod, amount: -amount })),
    customerId: sale.Customer?.id ?? sale.customerId ?? null,
    taxation: sale.PayableInvoice.taxation,
    userId,
    transactionReferenceId: newUlid(),
    supplyDate: sale.supplyDate ? shortDate(new Date(sale.supplyDate)) : undefined,
    notes: sale.notes,
    promotionGroupIds: [...groupIds],
  };
}

function olderProduct({ VariantToInvoices: lines }: LegacyPosInvoice, returned: ReturnedUnits) {
  const { lineId, quantity, promotionQuantity, tracks } = returned;
  const line = lines.find(({ id }) => id === lineId);
  if (!line) return [];
  const chosen = (line.VariantToInvoiceTracks ?? []).flatMap((track) => {
    const count = tracks.find(({ trackNo }) => trackNo === track.trackNo)?.quantity ?? 0;
    return count > 0 ? [{ ...track, quantity: -count }] : [];
  });
  return {
    sellVariantId: lineId,
    sku: line.sku,
    name: line.name,
    quantity: -quantity,
    promotionQuantity: -promotionQuantity,
    selectedSerials: chosen.filter(({ trackType }) => trackType === 'serial').map(({ trackNo }) => trackNo),
    selectedBatches: chosen.filter(({ trackType }) => trackType === 'batch'),
    productVariantId: line.productVariantId,
    sno: line.sno,
  };
}

function newerBody(sale: RebornInvoice, back: ReturnToSend) {
  const { units, groupIds, allocations, register, sellRegister, cartId } = back;
  const cart = buildReturnCart(sale, units, cartId);
  return {
    sellInvoiceId: sale.id,
    registerId: register.id,
    shiftId: register.shiftId,
    stockLocationId: sellRegister.stockLocationId,
    sourceId: sale.sourceId,
    source: 'POS',
    type: sale.type,
    customFieldsData: sale.customFieldsData,
    templateSettings: sale.invoiceSnapshots[0]?.snapshot.templateSetting,
    payments: allocations.map(({ PaymentMethod: method, amount }) => ({
      amount,
      paymentMethodId: 'id' in method ? method.id : undefined,
      paymentMethodType: method.type,
      paymentMethodName: method.name,
      status: 'Approved',
      type: 'Credit',
    })),
    cart: {
      ...cart,
      promotionGroups: sale.promotionGroups.filter(({ id }) => groupIds.has(id)),
      lineItems: returnCartService.getMergedLineItems(cart).map((line) => withAllBatches(line, sale, units)),
    },
  };
}

/**
 * Adds the batches that `getMergedLineItems` has dropped, so that `line` lists all batches that the customer brings
 * back. That function merges cart lines with the same product but different prices, for example if a promotion applied
 * to only one of two bottles. It keeps only the batches of the first line.
 */
function withAllBatches(
  line: CartLineItem,
  { invoiceVariants }: RebornInvoice,
  units: readonly ReturnedUnits[],
): CartLineItem {
  if (line.trackType !== 'batch') return line;
  const sold = invoiceVariants.find(({ id }) => String(id) === line.id)?.meta.trackDetails ?? [];
  const chosen = units.find(({ lineId }) => String(lineId) === line.id)?.tracks ?? [];
  return { ...line, trackDetails: chosenBatches(sold, chosen) };
}

/** Formats a date for the back end's older API, without leading zeros: "2024-3-5". */
function shortDate(date: Date): string {
  return [date.getFullYear(), date.getMonth() + 1, date.getDate()].join('-');
}
