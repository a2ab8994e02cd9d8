/*
 * Pays part of a customer's debt by card while the first request to record it fails, and checks
 * that the card is charged once and the debt falls once. A second payment, larger than the
 * remaining debt, must then end with the money being given back. Both parts run in one test and
 * share the till and the sale, so their order matters.
 */
import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { afterEach, expect, it } from 'vitest';
import { PaymentMethodType } from '../../core/app-constants';
import { InvoiceHttpService } from '../invoice-http-service';
import { newer, older, TestTill } from '../../payment/test-till';
import { RegisterService } from '../../registers/register-service';
import { fromLegacyRow } from '../listed-invoice';
import { DebitPaymentService } from './debit-payment-service';
import { buildDebitRequest, debitAmountOf, type SaleToPayOff } from './debit-request';

const softPos = { id: 5, name: 'Velmo Pay', type: PaymentMethodType.SOFTPOS };

let till: TestTill;
afterEach(() => till.close());

const http = () => TestBed.inject(InvoiceHttpService);
const debits = () => TestBed.inject(DebitPaymentService);

async function findSale(id: number, isNewer: boolean): Promise<SaleToPayOff> {
  if (!isNewer) return firstValueFrom(http().getPosInvoiceById(id));
  return (await firstValueFrom(http().getSellAndReturnInvoicesByInvoiceId(id))).data;
}

/** A sale of the demo shop that its customer hasn’t paid. */
async function findDebt(): Promise<{ id: number; debt: number }> {
  const { result } = await firstValueFrom(http().getQueryInvoicesList({ limit: 200 }));
  // More than 20 is needed so that paying 12.5 leaves a debt, and paying the original debt again
  // is too much.
  const found = result.map(fromLegacyRow).find(({ debt }) => debt > 20);
  if (!found) throw new Error('Nobody owes anything.');
  return found;
}

it.each([
  { family: 'older', seller: older },
  { family: 'newer', seller: newer },
])('$family: a part that was paid by card is stored once, though its answer is lost', async ({ seller }) => {
  till = await TestTill.open(seller);
  const { id, debt } = await findDebt();
  const register = await firstValueFrom(TestBed.inject(RegisterService).getRegister(seller.registerId));
  const receive = async (amount: number) => {
    const sale = await findSale(id, seller.isPosReborn);
    // Each payment gets its own reference. With a shared one, the second payment could pass for a
    // repeat of the first.
    const request = buildDebitRequest(sale, { amount, method: softPos, register }, crypto.randomUUID());
    await debits().pay(String(id), request, amount, true);
  };

  const lost = till.device;
  let sent = 0;
  lost.beforeRequest = (path) => {
    // Only requests that record a debt payment are counted. The first raises `sent` to 1 and
    // fails, and the repeat raises it to 2 and goes through.
    if (!path.includes('receive-debit') || sent++ > 0) return undefined;
    throw new Error('The network is gone.');
  };
  await receive(12.5);
  await lost.until(() => expect(debits().open().size).toBe(0));
  expect([till.charged, sent]).toEqual([[1250], 2]);
  expect(debitAmountOf(await findSale(id, seller.isPosReborn))).toBeCloseTo(debt - 12.5, 2);

  // More than is owed: another till was faster.
  await receive(debt);
  // The whole second charge is due back, in hundredths, not just the excess: with a debt of 30,
  // that is 3000, although 17.5 was still owed.
  expect(debits().matters().get(String(id))).toEqual({ type: 'giveBack', amount: Math.round(debt * 100) });
  await debits().confirmGivenBack(String(id));
  expect(debits().open().size).toBe(0);
  expect(debitAmountOf(await findSale(id, seller.isPosReborn))).toBeCloseTo(debt - 12.5, 2);
});
