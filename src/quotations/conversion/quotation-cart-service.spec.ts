/*
 * Tests how a stored quotation replaces the cart, from loading it to the messages that the cashier
 * sees. Each test opens a fresh till, opens quotations by ID and then checks the lines, totals,
 * customer and price mode of the real cart service. Messages and the question about clearing the
 * cart are spied on where a test needs to control or observe them. Some tests load a stored
 * quotation first and then serve a changed copy of it through a mocked `getQuote`.
 */
import { TestBed } from '@angular/core/testing';
import { firstValueFrom, of } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { promotionOf } from '../../calc/pos-core/cart/cart-data.testing';
import { SellType } from '../../core/app-constants';
import { expectInConsole } from '../../core/console.testing';
import { MessageService } from '../../core/messages/message-service';
import { eventually } from '../../core/timing/eventually.testing';
import { exceedsDiscountLimit } from '../../payment/discount-limit-service';
import { TestTill } from '../../payment/till.testing';
import { CartQuestions } from '../../sale/cart/cart-questions';
import { SaleCartService } from '../../sale/cart/sale-cart-service';
import { dayFromNow } from '../create/quotation-payload';
import { QuotationService } from '../quotation-service';
import { QuotationCartService } from './quotation-cart-service';

/** The IDs of the quotations that the tests open. The test data contains all of them except `unknown`. */
const unknown = 999;
const withExtraThatIsGone = 17;
const wholesale = 15;
const espressoMachine = 21;

let till: TestTill;
let cart: SaleCartService;
let quotations: QuotationCartService;

beforeEach(async () => {
  till = await TestTill.open();
  cart = TestBed.inject(SaleCartService);
  quotations = TestBed.inject(QuotationCartService);
});
afterEach(() => till.close());

it('keeps the current cart until the quotation is loaded and the cashier agrees to replace the cart', async () => {
  // The unknown ID makes the load fail, and the service logs that failure to the console as well
  // as showing it to the cashier.
  expectInConsole('Quotation 999 could not be loaded into the cart.');
  const messages = TestBed.inject(MessageService);
  const showError = vi.spyOn(messages, 'error').mockResolvedValue();
  // Stands in for the function that closes an open message. The service keeps it and calls it once
  // the cart's sale ID changes.
  const closeMessage = vi.fn();
  const showProblems = vi.spyOn(messages, 'errorList').mockResolvedValue(closeMessage);
  const mayClear = vi.spyOn(TestBed.inject(CartQuestions), 'mayClear').mockResolvedValue(false);
  await till.add('2009');
  const saleId = cart.saleId();

  await quotations.fetchAndSetQuotation(unknown);
  expect(showError).toHaveBeenCalledWith('The quotation could not be loaded');
  await quotations.fetchAndSetQuotation(withExtraThatIsGone);
  expect(showProblems).toHaveBeenCalledWith([
    'None of the quoted products could be added to the cart',
    'Some products in your quote have been deleted permanently',
  ]);
  // With the sale locked, the quotation has to be turned away before the cashier is asked, so
  // `mayClear` stays uncalled until the lock is released.
  cart.lock(saleId);
  await quotations.fetchAndSetQuotation(wholesale);
  expect(mayClear).not.toHaveBeenCalled();
  cart.unlock(saleId);
  await quotations.fetchAndSetQuotation(wholesale);
  expect(mayClear).toHaveBeenCalledOnce();
  // The cashier declined, so the sale ID and the one line added by hand are unchanged. The earlier
  // message stays open for the same reason.
  expect([cart.saleId(), cart.lines().length]).toEqual([saleId, 1]);
  expect(closeMessage).not.toHaveBeenCalled();

  mayClear.mockResolvedValue(true);
  await quotations.fetchAndSetQuotation(wholesale);
  expect(cart.lines()).toMatchObject([{ sku: '2011', quantity: 20 }]);
  // Replacing the cart must also close the message about the earlier quotation, whose products couldn't be added to the
  // cart.
  await eventually(() => expect(closeMessage).toHaveBeenCalled());
});

it('a cashier without the wholesale permission can sell a wholesale quotation, but can’t add products or units to it', async () => {
  const buyer = { id: 3, name: 'Walid' };
  cart.setCustomer(buyer);
  await quotations.fetchAndSetQuotation(wholesale);
  expect([cart.priceMode(), cart.customer()?.id]).toEqual([SellType.Wholesale, 8]);

  const [line] = cart.lines();
  const sell = async (quantity: number) => line && cart.update({ ...line, quantity });
  // The quotation has 20 units, and without the permission that number is the limit. One more unit
  // of 2011 would make 21, 2009 isn't quoted at all, and 21 is refused directly.
  expect([await till.add('2011'), await till.add('2009'), await sell(21)]).toEqual([false, false, false]);
  // Lowering the quantity is allowed, and so is going back up to the limit: 5 + 15 = 20.
  expect([await sell(5), await till.add('2011', 15)]).toEqual([true, true]);
  expect(cart.lines()).toMatchObject([{ sku: '2011', quantity: 20 }]);

  // Emptying the cart ends the quotation's hold on it: retail prices return, the quoted customer
  // is gone, and 2009 can be added again.
  for (const { cartToken } of cart.lines()) await cart.remove({ cartToken });
  expect([cart.priceMode(), cart.customer()]).toEqual([SellType.Retail, null]);
  expect(await till.add('2009')).toBe(true);
});

it('an expired quotation can still be turned into a sale, but the cashier is told that it has expired', async () => {
  const quotes = TestBed.inject(QuotationService);
  const stored = await firstValueFrom(quotes.getQuote(espressoMachine));
  const tell = vi.spyOn(TestBed.inject(MessageService), 'errorList');
  const convertLastValid = async (day: string) => {
    // The quoted total equals the cart's total of 3000, so no message about a changed total can
    // mix with the one about the expiry date.
    const quotation = { ...stored, expiryDate: `${day}T00:00:00.000Z`, totalPriceTaxInclusive: 3000 };
    vi.spyOn(quotes, 'getQuote').mockReturnValue(of(quotation));
    // An empty cart lets the second conversion go ahead without asking the cashier.
    cart.clear();
    await quotations.fetchAndSetQuotation(espressoMachine);
    expect(cart.totals().total).toBe(3000);
  };
  // A quotation still counts as valid on its last day, so today gives no message and yesterday
  // does.
  await convertLastValid(dayFromNow(0));
  expect(tell).not.toHaveBeenCalled();
  await convertLastValid(dayFromNow(-1));
  expect(tell).toHaveBeenCalledWith(['The quotation expired on {{date}}']);
});

it('accepts a quoted discount that is above the cashier’s discount limit', async () => {
  const quotes = TestBed.inject(QuotationService);
  const stored = await firstValueFrom(quotes.getQuote(espressoMachine));
  const discountsJson = JSON.stringify([{ discountType: 'discount', type: 'fixed', discount: 600 }]);
  vi.spyOn(quotes, 'getQuote').mockReturnValue(of({ ...stored, discountsJson }));
  await quotations.fetchAndSetQuotation(espressoMachine);
  // 3000 − 600 = 2400. The quoted discount is a fifth of the price.
  expect(cart.totals().total).toBe(2400);
  // The exemption from the limit has to survive a restart, so the check runs on the cart of the
  // reopened till.
  await till.restart();
  cart = TestBed.inject(SaleCartService);
  expect(exceedsDiscountLimit(await cart.snapshot(), 10)).toBe(false);

  // A discount that the cashier enters replaces the quoted one, and the limit applies to it again.
  await cart.setGeneralDiscount({ type: 'percentage', amount: 30 });
  expect(exceedsDiscountLimit(await cart.snapshot(), 10)).toBe(true);
});

it('applies today’s promotions to quoted products', async () => {
  // Has to be stored before the quotation is opened, because active promotions are looked up
  // during the conversion. It brings the total from 3000 down to 1500.
  await till.database.promotion.put(promotionOf({ isAll: 1, amount: 50, endDate: '2999-12-31' }));
  await quotations.fetchAndSetQuotation(espressoMachine);
  expect(cart.totals().total).toBe(1500);
  await till.add('2010');
  expect(cart.totals().total).toBe(3000);
});
