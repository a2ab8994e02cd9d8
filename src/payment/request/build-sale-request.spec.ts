import { TestBed } from '@angular/core/testing';
import { afterEach, expect, it } from 'vitest';
import { DiscountType, PaymentMethodType } from '../../core/app-constants';
import { roundAmount } from '../../core/money/money-helpers';
import type { LegacyPosInvoice } from '../../receipts/record/legacy-pos-invoice';
import { RegisterService } from '../../registers/register-service';
import { SaleCartService } from '../../sale/cart/sale-cart-service';
import { newer, older, TestTill } from '../till.testing';
import { buildSaleRequest, DifferentTotalError } from './build-sale-request';
import type { SaleFacts } from './sale-facts';
import { SaleFactsService } from './sale-facts-service';
import { sendSale } from './send-sale';

let till: TestTill;
afterEach(() => till.close());

const cash = { id: 1, name: 'Cash', type: PaymentMethodType.CASH };
const cheese = { id: 2, name: 'Cheese', price: 3, quantity: 2, extra: {} };

it.each([
  [true, 10],
  [false, 0],
])(
  'the back end stores a sale with the products and the total of the cart (with tax: %s, discount: %i %%)',
  async (withTax, discount) => {
    till = await TestTill.open(older, withTax);
    await till.device.callDevSwitch('settings', { 'sell.on.price.lt.cost': '1' });
    const cart = TestBed.inject(SaleCartService);
    const products = [
      ['1001', 2],
      ['2013', 1],
      ['03001', 0.4],
      ['4006', 2],
      ['6301', 1],
      ['5002', 1],
      // The app must choose the batches for the pack of yoghurts (5104) first. To fill the pack, the back end uses up
      // one batch after the other, even if another cart line has taken units from them. So the single yoghurts (5101)
      // must take what the pack leaves. The test adds the single yoghurts last, because the cart then lists them first,
      // and the app has to change the order.
      ['5104', 1],
      ['5101', 4],
      ['7003', 1],
    ] as const;
    for (const [sku, quantity] of products) expect(await till.add(sku, quantity), sku).toBe(true);
    expect(await till.add('6001', 2, [cheese])).toBe(true);
    if (discount > 0) await cart.setGeneralDiscount({ type: DiscountType.PERCENTAGE, amount: discount });

    const sale = await cart.snapshot();
    const facts = {
      ...(await TestBed.inject(SaleFactsService).get()),
      customer: null,
      dateOfSupply: '2030-01-31',
      payments: [{ PaymentMethod: cash, amount: sale.totals.total }],
      change: 0.5,
      missing: 0,
    };
    const request = buildSaleRequest(sale, facts);
    // An offline receipt lists the taxes of its products, even if the tax list on the device doesn't contain them yet.
    expect(buildSaleRequest({ ...sale, rules: { ...sale.rules, taxes: [] } }, facts)).toMatchObject({
      receipt: { taxes: expect.arrayContaining([expect.objectContaining({ rate: 15 })]) as unknown },
    });
    const { signal } = new AbortController();
    const outcome = await sendSale(TestBed.inject(RegisterService), request, signal);
    const invoice = (outcome?.type === 'stored' ? outcome.answer.invoice : outcome) as LegacyPosInvoice;
    expect(invoice).toMatchObject({
      totalTaxInclusive: sale.totals.total,
      totalTax: sale.totals.tax,
      supplyDate: '2030-01-31',
      payments: [{ amount: sale.totals.total, debitAmount: 0 }],
    });
    const tracks = invoice.VariantToInvoices.flatMap(({ VariantToInvoiceTracks: own = [] }) =>
      own.map(({ trackNo, quantity }) => `${trackNo}: ${quantity}`),
    );
    expect(tracks.toSorted()).toEqual([
      'PH-1001: 1',
      'PH-1002: 1',
      'WS-1001: 1',
      'Y-1: 3',
      'Y-2: 1',
      'Y-2: 1',
      'Y-3: 3',
    ]);
  },
  60_000,
);

it.each([older, newer])(
  'refuses a sale whose payments don’t cover exactly what its products cost ($email)',
  async (seller) => {
    till = await TestTill.open(seller);
    await till.add('1001');
    await till.add('2014');
    const sale = await TestBed.inject(SaleCartService).snapshot();
    const { total } = sale.totals;
    const inCash = (amount: number) => [{ PaymentMethod: cash, amount: roundAmount(amount) }];
    const facts = {
      ...(await TestBed.inject(SaleFactsService).get()),
      ...{ customer: null, dateOfSupply: null, payments: inCash(total), change: 0, missing: 0 },
    };
    const build = (changes: Partial<SaleFacts>, lines = sale.lines) => {
      buildSaleRequest({ ...sale, lines }, { ...facts, ...changes });
    };

    build({});
    build({ payments: inCash(total - 0.01) });
    build({ payments: inCash(total - 20), missing: 20, customer: { id: 4, name: 'Nasser' } });

    for (const amount of [total - 20, total + 20])
      expect(() => build({ payments: inCash(amount) })).toThrow(DifferentTotalError);
    expect(() => build({ payments: inCash(total - 20), missing: 20 })).toThrow(DifferentTotalError);
    // On a full device, another tab can store the new total of a cart without its new products.
    expect(() => build({}, sale.lines.slice(1))).toThrow(DifferentTotalError);
  },
);
