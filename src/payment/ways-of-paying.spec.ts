/*
 * Sells the same product six times, each time paid differently, and checks that the charges, the
 * receipts and the register's closing report agree. `pay` takes one sale from cart to payment on
 * the shared `till`, which each test case opens anew. The sales must run in the order shown,
 * because the expectations rely on positions in the till's lists.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, expect, it } from 'vitest';
import { roundAmount } from '../core/money/money-helpers';
import type { Customer } from '../offline/customers/customer';
import { SaleCartService } from '../sale/cart/sale-cart-service';
import { findCardPurchases } from './record/card-purchases';
import { buildSaleRequest } from './request/build-sale-request';
import { SaleFactsService } from './request/sale-facts-service';
import { SalePaymentService } from './sale-payment-service';
import { methodsOf } from './tender/offered-methods';
import { newTender, settleTender, type Tender, terminalShare } from './tender/tender';
import { newer, older, TestTill } from './till.testing';

let till: TestTill;
// Closing waits for the cart to be written, so that it can't end up in the next test case.
afterEach(() => till.close());

const nasser: Customer = { id: 4, name: 'Nasser' };

/** Pays for a bag of coffee with the chosen payment methods, and returns the change. */
async function pay(
  choose: (method: (name: string) => Tender) => Tender,
  customer: Customer | null = null,
): Promise<number> {
  expect(await till.add('1001')).toBe(true);
  const sale = await TestBed.inject(SaleCartService).snapshot();
  const facts = await TestBed.inject(SaleFactsService).get();
  const methods = methodsOf(facts.register, true);
  // `choose` gets a function that turns a method's name into a tender. A caller can add cash to
  // that tender, or ignore the function and return a split.
  const tender = choose((name) => ({
    ...newTender,
    method: methods.find((method) => method.name === name),
  }));
  const { payments, change, missing } = settleTender(tender, methods, sale.totals.total);

  const paid = { payments, change, missing };
  const request = buildSaleRequest(sale, { ...facts, ...paid, customer, dateOfSupply: null });
  const card = terminalShare(payments, true);
  await TestBed.inject(SalePaymentService).pay(request, card);
  return change;
}

it.each([
  ['older', true, older, 34.5],
  ['older', false, older, 34.5],
  // The expected total is 10 % higher for the user `newer`, because this user's branch has higher prices than the
  // branch of the user `older`.
  ['newer', true, newer, 37.95],
  ['newer', false, newer, 37.95],
])(
  'the register’s report has the right amount for each payment method (%s API, prices with tax: %s)',
  async (_, withTax, seller, price) => {
    till = await TestTill.open(seller, withTax);
    // With a price of 34.5, the change is 50 - 34.5 = 15.5. Rounding removes floating-point noise
    // from the subtraction.
    expect(await pay((method) => ({ ...method('Cash'), cash: 50 }))).toBe(roundAmount(50 - price));
    await pay((method) => method('Mada'));
    await pay((method) => method('Velmo Pay'));
    await pay((method) => method('Bank transfer'));
    // The full price of this sale is expected as `owed` in the report, and not under a payment
    // method.
    await pay((method) => method('Post'), nasser);
    const amounts = { Cash: 30, Mada: 10, 'Bank transfer': 5 };
    // The split adds up to 30 + 10 + 5 = 45, so at 34.5 the change is 10.5.
    expect(await pay(() => ({ isSplit: true, amounts }))).toBe(roundAmount(45 - price));

    // Only the card parts reach a terminal, in halalas: 3450 for Mada, 3450 for Velmo Pay and 1000
    // for the Mada part of the split.
    expect(till.charged).toEqual([Math.round(price * 100), Math.round(price * 100), 1000]);
    expect(till.receipts).toHaveLength(6);
    expect(TestBed.inject(SaleCartService).isEmpty()).toBe(true);
    // Index 2 is the third sale, the one paid with Velmo Pay.
    const byPhone = String(till.receipts[2]?.invoiceNumber);
    expect(await findCardPurchases(byPhone)).toMatchObject([{ refundable: Math.round(price * 100) }]);
    expect(await till.closeRegister()).toEqual({
      sales: 6,
      owed: price,
      Cash: roundAmount(price + price - 15),
      Mada: price + 10,
      'Velmo Pay': price,
      'Bank transfer': price + 5,
    });
  },
  60_000,
);
