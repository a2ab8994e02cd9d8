/*
 * Tests the customer routes over HTTP against a running test back end. All tests share one server
 * and one signed-in manager, and the reset before each test restores the starting data, so the
 * fixed numbers below, such as 260 customers, hold in any order. The tests cover the offline copy
 * with its change markers, the IDs of deleted customers, and the two APIs on one list.
 */
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';
import { startTestBackEnd, type TestClient } from '../client.testing';

let manager: TestClient;
beforeAll(async () => {
  manager = await startTestBackEnd();
});
beforeEach(() => manager.ask('POST', '/api/dev/reset'));
afterAll(() => manager.backEnd.close());

it('sends a device all customers in one compressed file at first, and only the changes later', async () => {
  const { url, last } = await manager.ask('GET', '/api/offline-data/customers');
  const file = await fetch(String(url));
  // With this header, `fetch` would unpack the body itself and the explicit unpacking below would
  // fail.
  expect(file.headers.get('Content-Encoding')).toBeNull();
  const unpacked = await new Response(file.body?.pipeThrough(new DecompressionStream('gzip'))).text();
  expect((JSON.parse(unpacked) as { customers: unknown[] }).customers).toHaveLength(260);
  const unsigned = String(url).replace(/X-Amz-Signature=[^&]+/, 'X-Amz-Signature=x');
  expect((await fetch(unsigned)).status).toBe(403);

  const changesSince = (marker: unknown) =>
    manager.ask('GET', `/api/offline-data/customers?time=${String(marker)}`);
  // The marker is already up to date, so there are no changes and the same marker comes back.
  expect(await changesSince(last)).toEqual({ customers: [], last });
  await manager.ask('POST', '/api/dev/customers', { change: 5, delete: 2 });
  await manager.ask('POST', '/api/dev/customers', { change: 1 });
  const changed = await changesSince(last);
  const actions = (changed.customers as { action: string; id: number }[]).map(
    ({ action, id }) => `${action} ${id}`,
  );
  // Customer 1 was changed by both requests but is listed once, at the position of the later
  // change. The 2 deletions took the highest IDs, 259 and 260.
  const expected = [
    'updated 2',
    'updated 3',
    'updated 4',
    'updated 5',
    'deleted 259',
    'deleted 260',
    'updated 1',
  ];
  expect(actions).toEqual(expected);
  expect(await changesSince(changed.last)).toMatchObject({ customers: [] });
});

it('a new customer never gets the ID of a deleted customer', async () => {
  const { customer: deleted } = await manager.ask('POST', '/api/customers', { name: 'Deleted' });
  await manager.ask('POST', '/api/dev/customers', { delete: 1 });
  const { customer: kept } = await manager.ask('POST', '/api/customers', { name: 'Kept' });
  const [deletedId, keptId] = [deleted, kept].map((customer) => (customer as { id: number }).id);
  expect(keptId).not.toBe(deletedId);

  // 260 customers plus 'Kept' make 261. A lower `count` removes none of them.
  expect(await manager.ask('POST', '/api/dev/customers', { count: 260 })).toEqual({ customers: 261 });
  expect(await manager.ask('POST', '/api/dev/customers', { count: 150_000 })).toEqual({ customers: 150_000 });
  expect(await manager.ask('GET', '/api/customers?query=kept')).toMatchObject({ result: [{ id: keptId }] });
  // Without a code in the request, the back end must work out the next one from all 150,000
  // customers.
  expect((await manager.send('POST', '/api/customers', { name: 'Last' })).status).toBe(200);
});

it('the newer API finds a customer who was added through the older API, and refuses to add the customer again', async () => {
  const { code } = await manager.ask('GET', '/api/customers/nextCode');
  expect((await manager.send('GET', `/api/customers/getByCode/${String(code)}`)).body).toBeNull();
  const mobileNumber = '+966511111111';
  const older = { code, name: 'Aisha', mobileNumber, buildingNo: '12', country: 'SA' };
  await manager.ask('POST', '/api/customers', older);

  // The plus sign must be encoded, because a bare `+` in a query string is read as a space.
  const encoded = encodeURIComponent(mobileNumber);
  expect((await manager.send('GET', `/api/customers/getByMobile/${encoded}`)).body).toMatchObject({ code });
  expect(await manager.ask('GET', `/api/vostane/customers?query=aisha&limit=10&offset=0`)).toMatchObject({
    data: [{ code, countryKey: 'SA', address: { countryKey: 'SA', buildingNumber: '12' } }],
    meta: { total: 1 },
  });
  const newer = { name: 'Second', address: { city: 'Abha', source: 'POS' } };
  expect((await manager.send('POST', '/api/vostane/customers', { ...newer, code })).status).toBe(409);
  expect((await manager.send('POST', '/api/vostane/customers', { ...newer, mobileNumber })).status).toBe(409);
  // The two refused requests stored nothing, so the next free code is just one above Aisha's.
  expect(await manager.ask('POST', '/api/vostane/customers', newer)).toMatchObject({
    data: { code: String(Number(code) + 1), city: 'Abha' },
  });

  // Another merchant's owner sees neither the customer nor the taken mobile number.
  const north = await manager.as('owner@north.example.com');
  expect(await north.ask('GET', '/api/customers?query=aisha')).toEqual({ result: [], total: 0 });
  expect(await north.ask('GET', `/api/vostane/customers/validate?mobileNumber=${encoded}`)).toEqual({
    data: null,
  });
});
