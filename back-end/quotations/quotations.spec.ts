/*
 * Checks over HTTP how quotations are saved, read and filtered. One back end serves both tests,
 * and a reset before each of them removes what the other has changed. The first test builds a
 * request body with `quotationBody`, saves it, changes the shop's data and then reads the
 * quotation again. The second test relies on the demo quotations.
 */
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';
import { startTestBackEnd, type TestClient } from '../client.testing';
import { demoState } from '../demo-merchant';
import type { Fields } from '../http/fields';
import { quotationBody } from './demo-quotations';

let manager: TestClient;
beforeAll(async () => {
  manager = await startTestBackEnd();
});
beforeEach(() => manager.ask('POST', '/api/dev/reset'));
afterAll(() => manager.backEnd.close());

const find = async (filter: Record<string, string> = {}) => {
  // The filter comes last, so a test can replace a default such as `offset`. `URLSearchParams`
  // also encodes the plus sign of a phone number, which would otherwise be read as a space.
  const query = new URLSearchParams({ offset: '0', limit: '10', sortBy: '{"createdAt":"desc"}', ...filter });
  return (await manager.ask('GET', `/api/quotations?${query}`)).result as Fields[];
};

it('a saved quotation keeps its prices and quantities, but always shows the customer’s current data', async () => {
  const shop = demoState(manager.backEnd.address).merchants.get('demo');
  if (!shop) throw new Error('The demo shop is missing.');
  const lines = [
    { sku: '6001', quantity: 1 },
    { sku: '2009', quantity: 1 },
  ];
  const writtenAt = new Date('2024-03-05T22:30:00.000Z');
  const body = quotationBody(shop, { lines, customerId: 1, terms: 'First\nSecond' }, writtenAt);
  const { id } = await manager.ask('POST', '/api/quotations', body);
  // Change the product and the customer after saving, so that the response shows which data was
  // stored and which is looked up on reading.
  await manager.ask('POST', '/api/dev/product', { sku: '2009', deleted: true });
  await manager.ask('POST', '/api/dev/customers', { change: 1 });

  const quotation = await manager.ask('GET', `/api/quotations/${String(id)}`);
  // The lines are compared separately, because the response adds the current product to them. The
  // other fields must come back as they were sent.
  const { VariantToQuotations: written, ...texts } = body;
  expect(quotation).toMatchObject({
    ...texts,
    issuerName: 'Sara',
    Customer: { id: 1, notes: expect.stringContaining('Changed') as string },
    StockLocation: { id: 1, zipCode: '12212' },
    companyVatNumber: '300000000000003',
    VariantToQuotations: [
      { ...written[0], ProductVariant: { sku: '6001', Product: { type: 'simple' } } },
      written[1],
    ],
  });
  // `toMatchObject` ignores additional properties, so it takes a separate check to prove that the
  // deleted product is absent.
  expect((quotation.VariantToQuotations as Fields[])[1]).not.toHaveProperty('ProductVariant');

  // In Riyadh, the quotation was written on 6 March at 1:30. In UTC, it was still 5 March. The quotation's number and
  // the date filters must use the date in Riyadh.
  expect(await find({ search: `q20240306-${String(id)}` })).toMatchObject([{ id }]);
  expect(await find({ issueDateFromDate: '2024-03-06', issueDateToDate: '2024-03-06' })).toMatchObject([
    { id },
  ]);
  // The quotation expires 14 days after 5 March in UTC, on 19 March. A period that ends on 18
  // March must leave it out, and one that ends on 19 March must include it.
  expect(await find({ expiryDateToDate: '2024-03-18' })).toEqual([]);
  expect(await find({ expiryDateToDate: '2024-03-19' })).toMatchObject([{ id }]);
  expect(await find({ search: '+966500000001', expiryDateToDate: '2024-03-19' })).toMatchObject([{ id }]);
});

it('lists the newest quotations first, and filters them by issuer, customer and location', async () => {
  const [newest, next] = await find();
  expect(String(newest?.createdAt) > String(next?.createdAt)).toBe(true);
  // There are 25 demo quotations, so 5 remain after the first 20.
  expect(await find({ offset: '20' })).toHaveLength(5);
  for (const { issuerName } of await find({ issuerName: 'oma' })) expect(issuerName).toBe('Omar');
  expect((await find({ customerName: 'النور' })).length).toBe(1);
  expect(await find({ location: '2' })).toEqual([]);
  expect((await manager.send('POST', '/api/quotations', { VariantToQuotations: [] })).status).toBe(400);
  const south = await manager.as('owner@south.example.com');
  expect(await south.ask('GET', '/api/quotations')).toEqual({ result: [] });
});
