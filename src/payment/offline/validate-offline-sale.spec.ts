/*
 * Runs the offline sale check on small invoices and expects either no error or one particular
 * refusal. The builders make lines for teas and for baskets of two teas each, and both draw on the
 * same five teas in stock. By default a sale is paid in full, because the payment check runs first
 * and would hide the later refusals.
 */
import { describe, expect, it } from 'vitest';
import { PosSettingKey, TrackType } from '../../core/app-constants';
import { compositeVariant, productVariant } from '../../products/variant-data.testing';
import type { Extra } from '../../products/variant-types';
import { shortageText } from '../../sale/cart/checks/shortage-text';
import {
  OfflineRefusal,
  type OfflineSale,
  type OfflineSaleLine,
  validateOfflineSale,
} from './validate-offline-sale';

const tea = productVariant(1, { name: 'Tea', sku: 'T' });
/**
 * The SKU comes after the spread so that it is B in any case. The check finds the variant of a
 * line by its SKU.
 */
const basket = { ...compositeVariant(2, [{ productVariantId: 1, rate: 2, ProductVariant: tea }]), sku: 'B' };

function line(quantity: number, fields: Partial<OfflineSaleLine> = {}): OfflineSaleLine {
  return { sku: 'T', name: 'Tea', quantity, availableLocationQuantity: 5, ...fields };
}

/**
 * The basket line has no stock figure of its own. The check then compares with NaN, which no
 * quantity exceeds, so only the teas inside can run short.
 */
function baskets(quantity: number): OfflineSaleLine {
  const CompositeVariantToInvoiceParts = [{ sku: 'T', rate: 2, availableLocationQuantity: 5 }];
  return { sku: 'B', name: 'Basket', quantity, CompositeVariantToInvoiceParts };
}

function sale(...lines: OfflineSaleLine[]): OfflineSale {
  return { totalTaxInclusive: 10, payments: [{ amount: 10 }], VariantToInvoices: lines };
}

/**
 * With '0' the check refuses shortages and negative quantities, with '1' it lets both pass.
 */
function check(invoice: OfflineSale, setting: string, variants = [tea, basket]): void {
  validateOfflineSale(invoice, variants, [
    { settingName: PosSettingKey.SellOnQuantityLtZero, settingValue: setting },
  ]);
}

describe('validateOfflineSale', () => {
  const unpaid = new OfflineRefusal('You require to pay the invoice total');
  const tooMuch = new OfflineRefusal(...shortageText('Tea', 5));
  // Several cases sit right at a limit: 10 − 9.991 = 0.009 is tolerated, but 10 − (4 + 5.99) =
  // 0.01 is a debt. Selling 3 + 2 = 5 teas passes, while 2 + 2 × 2 = 6 is refused.
  it.each<[string, OfflineSale, OfflineRefusal | null]>([
    ['0.009 unpaid', { ...sale(line(1)), payments: [{ amount: 9.991 }] }, null],
    ['0.01 unpaid', { ...sale(line(1)), payments: [{ amount: 4 }, { amount: 5.99 }] }, unpaid],
    ['a customer who pays later', { ...sale(line(1)), payments: [], customerId: 3 }, null],
    ['the last units', sale(line(3), line(2)), null],
    ['too many units in two lines', sale(line(3), line(4)), tooMuch],
    ['too many units as parts of a composite', sale(baskets(3)), tooMuch],
    ['too many units in a line and a composite', sale(line(2), baskets(2)), tooMuch],
    ['a negative quantity', sale(line(-1)), new OfflineRefusal('cant_sell_quantity', { quantity: -1 })],
  ])('accepts an offline sale only if enough is paid and enough is in stock: %s', (_, invoice, refusal) => {
    const run = () => check(invoice, '0');
    if (refusal) expect(run).toThrow(refusal);
    else expect(run).not.toThrow();
  });

  it('accepts an offline sale of more units than are in stock if the merchant allows this', () => {
    expect(() => check(sale(line(-1), line(9), baskets(9)), '1')).not.toThrow();
  });

  const milk = { id: 7, name: 'Milk', productVariantId: 1 };
  // Names the extra, whereas the refusal for an extra that isn’t offered names the product of the
  // line.
  const noExtra = new OfflineRefusal('{{name}} can’t be sold as an extra', { name: 'Milk' });
  it.each<[Extra | undefined, OfflineRefusal]>([
    [
      undefined,
      new OfflineRefusal('{{name}} has an extra that this branch doesn’t offer. Remove the extra to go on.', {
        name: 'Tea',
      }),
    ],
    [{ ...milk, ProductVariant: { ...tea, isWeightedScale: true } }, noExtra],
    [{ ...milk, ProductVariant: { ...tea, trackType: TrackType.BATCH } }, noExtra],
  ])(
    'refuses an offline sale if an extra isn’t offered, is weighed or has batches (case %#)',
    (extra, refusal) => {
      const location = { extraId: 7, productVariantId: 1, stockLocationId: 5, price: 1, Extra: extra };
      const sold = { ...tea, VariantExtraLocations: extra ? [location] : [] };
      // Uses '1' because extras are checked whatever the stock setting is.
      expect(() => check(sale(line(1, { VariantToInvoiceExtras: [{ extraId: 7 }] })), '1', [sold])).toThrow(
        refusal,
      );
    },
  );
});
