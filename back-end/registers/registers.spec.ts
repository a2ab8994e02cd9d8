/*
 * Checks over HTTP how registers are reserved, opened and closed. Two users, `manager` and
 * `noura`, are signed in to the same back end, so the tests can let them compete for a register.
 * The state is reset before each test. Within a test, the order of the requests matters, because
 * each step builds on the state left by the earlier ones.
 */
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';
import { startTestBackEnd, type TestClient } from '../client.testing';

let manager: TestClient;
let noura: TestClient;
beforeAll(async () => {
  manager = await startTestBackEnd();
  noura = await manager.as('noura@example.com');
});
beforeEach(() => manager.ask('POST', '/api/dev/reset'));
afterAll(() => manager.backEnd.close());

/**
 * Tries to reserve register 3 for the device with the given token. The result is `true` if the
 * device gets the register, and `false` if another device keeps it.
 */
const book = async (client: TestClient, token: string, forceBooking = false) =>
  (await client.send('PUT', '/api/pos-service/registers/3/selling-session', { token, forceBooking })).body;

/**
 * Returns the content of the silent notifications that a user can read. It first exchanges the
 * token in the user's merchant record for a document session, and then sends the query with that
 * session.
 */
async function silentMessages(client: TestClient, email: string) {
  const record = await client.ask('GET', `/api/merchants?email=${email}`);
  const { session } = await client.ask('POST', '/cloud/documents/session', {
    token: record['custom:firebase_token'],
  });
  const answer = await fetch(`${client.backEnd.address}/cloud/documents/notifications/query`, {
    method: 'POST',
    headers: { 'X-Document-Session': String(session) },
    body: JSON.stringify({ where: [{ field: 's', op: '==', value: true }] }),
  });
  return ((await answer.json()) as { data: unknown }[]).map(({ data }) => data);
}

it('only one device at a time can sell on a register, and the user is notified if another device takes over', async () => {
  expect(await book(manager, 'a')).toBe(true);
  // Reserving the register again with the same token succeeds, so an app can repeat its request.
  expect(await book(manager, 'a')).toBe(true);
  expect(await book(noura, 'b')).toBe(false);
  expect(await silentMessages(manager, 'manager@example.com')).toEqual([]);

  expect(await book(noura, 'b', true)).toBe(true);
  expect(await book(manager, 'a')).toBe(false);
  // The message goes to user 1 of the shop "demo", who lost the register, and contains the token
  // of the device that took over.
  expect(await silentMessages(manager, 'manager@example.com')).toMatchObject([
    { t: 'ActiveRegisterSession', src: 'Pos', oid: ['demo-1'], m: { d: { token: 'b', registerId: 3 } } },
  ]);
  expect(await silentMessages(noura, 'noura@example.com')).toEqual([]);

  // The back end ignores the `userId` in the body and uses the signed-in user. The manager is user
  // 1, so this request doesn't release the session of user 5.
  await manager.send('DELETE', '/api/pos-service/registers/3/selling-session', { userId: 5 });
  expect(await book(manager, 'a')).toBe(false);
  await noura.send('DELETE', '/api/pos-service/registers/3/selling-session', { userId: 5 });
  expect(await book(manager, 'a')).toBe(true);
});

it('only the user who has opened a register can close it and get the report of the shift', async () => {
  // The body names user 1, but the register must be opened for the user who sends the request.
  // That is why the test expects `openedByUserId` to be 5 for Noura.
  const open = (client: TestClient, openingAmount: unknown) =>
    client.send('PUT', '/api/pos/registers/3/open', { userId: 1, openingAmount });
  expect((await open(noura, 'many')).status).toBe(400);
  const opened = await open(noura, '250.5');
  expect(opened.body).toMatchObject({ status: 'Opened', openedByUserId: 5, stockLocationId: 1 });
  // An opening amount of `null` is valid and means 0, so this request fails just because the
  // register is already open.
  expect((await open(manager, null)).status).toBe(409);
  expect((await manager.send('GET', '/api/pos/registers/3/auth')).body).toBe(false);
  expect((await manager.send('PUT', '/api/pos/registers/3/close', { closingLogs: [] })).status).toBe(403);

  const closed = await noura.ask('PUT', '/api/pos/registers/3/close', {
    closingLogs: [{ paymentMethodId: 1, paymentMethodName: 'Cash', amount: 250 }],
  });
  expect(closed).toMatchObject({ openingBalance: 250.5, numberOfTransactions: 0, user: { name: 'Noura' } });
  // No sales were made, so the expected cash is the opening amount of 250.50. The counted amount
  // is 50 halalas lower and is reported as it is.
  expect(closed.paymentMethods).toContainEqual({ id: 1, name: 'Cash', expected: 250.5, counted: 250 });

  const front = await manager.ask('PUT', '/api/pos/registers/1/close', { closingLogs: [] });
  expect(front).toMatchObject({
    totalSales: { quantity: 10, amount: 3614.82 },
    totalReturns: { quantity: 2, amount: 91.3 },
    totalDiscounts: { quantity: 1, amount: 10.43 },
    postPayments: 119,
    adds: 250,
    withdraws: 300,
    nearpayPayments: { paymentMethodId: 5, terminals: { '10000001': 400 } },
  });
  // The expected cash is 743.54 SAR: 500 at the opening, plus 384.04 from sales and 250 added, minus 45 refunded, 300
  // withdrawn and 45.50 spent.
  expect(front.paymentMethods).toContainEqual({ id: 1, name: 'Cash', expected: 743.54, counted: 0 });
  // `Velmo Pay` has the type `SoftPos`, so its entry must not contain a counted amount.
  expect(front.paymentMethods).toContainEqual({ id: 5, name: 'Velmo Pay', expected: 400 });
  // Closing the register again as the same user returns the same report. Another user gets an
  // error instead.
  expect(await manager.ask('PUT', '/api/pos/registers/1/close', { closingLogs: [] })).toEqual(front);
  expect((await noura.send('PUT', '/api/pos/registers/1/close', { closingLogs: [] })).status).toBe(409);
  expect((await manager.send('GET', '/api/pos/registers/1/auth')).body).toBe(true);
});
