import type { PaymentMethod } from '../state';
import type { Family } from './refund-of';

/**
 * The number of units that the customer returns from one line of a sale. With "buy two, get one free", the free unit is
 * counted in `cheaper`, and the other two in `units`.
 */
export interface ReturnedUnits {
  readonly lineId: number;
  readonly units: number;
  /**
   * The number of returned units that a promotion had made cheaper, such as the free unit of "buy two, get one free".
   */
  readonly cheaper?: number;
  readonly tracks?: readonly string[];
}

export interface DemoReturn {
  readonly saleId: number;
  readonly id: string;
  readonly registerId: number;
  readonly locationId: number;
  readonly lines: readonly ReturnedUnits[];
  readonly groupIds?: readonly number[];
  readonly paidWith: PaymentMethod;
  readonly amount: number;
}

/**
 * Returns the body of a return request for the older or the newer API. Quantities and amounts are negative in the older
 * API and positive in the newer one.
 */
export function returnBody(family: Family, given: DemoReturn) {
  const { saleId, id, amount, paidWith, groupIds = [] } = given;
  const lines = given.lines.filter(({ units, cheaper = 0 }) => units + cheaper > 0);
  if (family === 'older') {
    return {
      saleInvoiceId: saleId,
      transactionReferenceId: id,
      promotionGroupIds: groupIds,
      products: lines.map(({ lineId, units, cheaper = 0, tracks = [] }) => ({
        sellVariantId: lineId,
        quantity: -units,
        promotionQuantity: -cheaper,
        selectedSerials: tracks,
        selectedBatches: [],
      })),
      payments: amount === 0 ? [] : [{ PaymentMethod: paidWith, amount: -amount }],
    };
  }
  const { id: paymentMethodId, name: paymentMethodName, type: paymentMethodType } = paidWith;
  return {
    sellInvoiceId: saleId,
    registerId: given.registerId,
    stockLocationId: given.locationId,
    payments: amount === 0 ? [] : [{ amount, paymentMethodId, paymentMethodName, paymentMethodType }],
    cart: {
      id,
      promotionGroups: groupIds.map((groupId) => ({ id: groupId })),
      lineItems: lines.map(({ lineId, units, cheaper = 0, tracks = [] }) => ({
        id: String(lineId),
        quantity: units + cheaper,
        trackDetails: tracks.map((trackNo) => ({ trackNo, quantity: 1 })),
      })),
    },
  };
}
