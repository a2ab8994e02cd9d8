import { TestBed } from '@angular/core/testing';
import { afterEach, expect, it } from 'vitest';
import { LocalKey } from '../core/storage-keys';
import type { Customer } from '../customers/customer';
import { SaleCartService } from '../sale/cart/sale-cart-service';
import { buildSaleRequest } from './request/build-sale-request';
import { SaleFactsService } from './request/sale-facts-service';
import { SalePaymentService } from './sale-payment-service';
import { methodsOf } from './tender/offered-methods';
import { newTender, settleTender, type Tender, terminalShare } from './tender/tender';
import { newer, older, TestTill } from './test-till';

let till: TestTill;
afterEach(() => till.close());

const nasser: Customer = { id: 4, name: 'Nasser' };

/** Pays for 34.50, and gives what is handed back. */
async function pay(
  choose: (method: (name: string) => Tender) => Tender,
  customer: Customer | null = null,
): Promise<number> {
  expect(await till.add('1001')).toBe(true);
  const sale = await TestBed.inject(SaleCartService).snapshot();
  const facts = await TestBed.inject(SaleFactsService).get();
  const methods = methodsOf(facts.register, true);
  const tender = choose((name) => ({
    ...newTender,
    method: methods.find((method) => method.name === name),
  }));
  const { payments, change, given } = settleTender(tender, methods, sale.totals.total);
  expect([sale.totals.total, given - change]).toEqual([34.5, 34.5]);

  const request = buildSaleRequest(sale, { ...facts, customer, dateOfSupply: null, payments, change });
  const card = terminalShare(payments, { isPaymentDevice: true, takesOther: false });
  await TestBed.inject(SalePaymentService).pay(request, card);
  return change;
}

it.each([
  ['older', true, older],
  ['older', false, older],
  ['newer', true, newer],
  ['newer', false, newer],
])(
  'the %s back end, prices with tax %s, has what the customers paid',
  async (_, withTax, seller) => {
    till = await TestTill.open(seller, withTax);
    expect(await pay((method) => ({ ...method('Cash'), cash: 50 }))).toBe(15.5);
    await pay((method) => method('Mada'));
    await pay((method) => method('Velmo Pay'));
    await pay((method) => method('Bank transfer'));
    await pay((method) => method('Post'), nasser);
    const amounts = { Cash: 20, Mada: 10, 'Bank transfer': 5 };
    expect(await pay(() => ({ isSplit: true, amounts }))).toBe(0.5);

    expect(till.charged).toEqual([3450, 3450, 1000]);
    expect(TestBed.inject(SaleCartService).isEmpty()).toBe(true);
    expect(JSON.parse(localStorage.getItem(LocalKey.nearPayInvoices) ?? '')).toHaveLength(1);
    expect(await till.books()).toEqual({
      sales: 6,
      owed: 34.5,
      Cash: 54,
      Mada: 44.5,
      'Velmo Pay': 34.5,
      'Bank transfer': 39.5,
    });
  },
  60_000,
);
