/*
 * Runs card payment scenarios over HTTP against one test back end that both tests share. The first
 * follows a single sale from terminal choice through charge and receipt to the register's closing
 * report; the second follows a shop's application until its terminals become visible. Steps within
 * a test build on each other, so their order matters.
 */
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';
import { startTestBackEnd, type TestClient } from '../client.testing';
import type { Fields } from '../http/fields';

let cashier: TestClient;
beforeAll(async () => {
  cashier = await startTestBackEnd('cashier@example.com');
});
// Returning the promise makes Vitest wait for the reset, so no test starts with sales or
// connections left by the previous one.
beforeEach(() => cashier.ask('POST', '/api/dev/reset'));
afterAll(() => cashier.backEnd.close());

/**
 * `query` is appended after `limit=100`, so it must start with `&`.
 */
const terminals = async (client: TestClient, query = '') =>
  (await client.ask('GET', `/api/payments/nearpay/terminals?limit=100${query}`)).terminals as Fields[];

it('card payments are charged on the terminal that the cashier has connected', async () => {
  expect((await terminals(cashier)).map(({ tid }) => tid)).toEqual(['10000001', '10000002']);
  await cashier.ask('POST', '/api/payments/nearpay/auth', { terminal_id: '10000002' });
  await cashier.ask('PUT', '/api/dev/terminals/10000002', { is_connected: true });
  // No `tid` filter is sent here, so the drop from two terminals to one comes from the two
  // requests above.
  expect(await terminals(cashier)).toHaveLength(1);
  expect(await terminals(cashier, '&tid=10000002')).toMatchObject([{ is_connected: true }]);

  const sale = await cashier.ask('POST', '/api/pos/registers/6/sell', {
    userId: 3,
    taxation: 'Inclusive',
    products: [{ sku: '2011', name: 'Phone cover', quantity: 1, price: 15 }],
    payments: [{ PaymentMethod: { id: 5, name: 'Velmo Pay', type: 'SoftPos' }, amount: 15 }],
    transactionReferenceId: 'card-sale',
  });
  // The reference must equal the sale's `transactionReferenceId`, which ties this charge to that
  // sale.
  await cashier.ask('POST', '/api/dev/charge', { reference: 'card-sale' });
  const { PaymentToPayableInvoices: payments } = sale.PayableInvoice as {
    PaymentToPayableInvoices: { Payment: { transactionId: string; receiptId: string } }[];
  };
  const { transactionId = '', receiptId = '' } = payments[0]?.Payment ?? {};
  expect(await cashier.ask('GET', `/api/payments/nearpay/transactions/${transactionId}`)).toMatchObject({
    transaction: { receipts: [{ tid: '10000002', amount_authorized: { value: '15.00' } }] },
  });
  const receipt = await fetch(`${cashier.backEnd.address}/terminals/ui/receipt/${receiptId}`);
  // The `s` flag lets `.` cross line breaks, so both style rules and the amount must appear in
  // this order.
  expect(await receipt.text()).toMatch(/html {\s+height: .*body {\s+min-height: .*15\.00/s);
  const report = await cashier.ask('PUT', '/api/pos/registers/6/close', { closingLogs: [] });
  expect(report.nearpayPayments).toEqual({ paymentMethodId: 5, terminals: { '10000002': 15 } });
});

it('a shop that has applied for card payments can see its card terminals once they have been delivered', async () => {
  const owner = await cashier.as('owner@north.example.com');
  const ask = async (eventName: string, schemaName = 'north') => {
    const eventData = { schemaName, dealFor: 'velmopay', hasBankAccount: true };
    // `send` exposes the status as well as the body, which the refused requests below need.
    return owner.send('POST', '/api/payments/nearpay/request', { eventName, eventData });
  };
  expect((await ask('request_retrieve')).body).toEqual({ data: [] });
  expect((await ask('request_submit', 'demo')).status).toBe(403);
  await ask('request_submit');
  // Submitting isn't enough: access stays refused until the delivered stage is set.
  expect((await owner.send('GET', '/api/payments/nearpay/terminals')).status).toBe(403);
  await owner.ask('POST', '/api/dev/payment-product', {
    merchant: 'north',
    stage: 'terminal id/hard pos delivered',
  });
  // `toMatchObject` also compares array lengths, so the new stage must be added after the first,
  // not replace it.
  expect((await ask('request_retrieve')).body).toMatchObject({
    data: [{ dealStage: 'documents requested' }, { dealStage: 'terminal id/hard pos delivered' }],
  });
  expect(await terminals(owner)).toHaveLength(2);
});
