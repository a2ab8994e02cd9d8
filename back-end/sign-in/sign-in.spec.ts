/* eslint-disable @typescript-eslint/no-deprecated -- The app signs in with this version of the library. */
import { AuthenticationDetails, CognitoUser, CognitoUserPool } from 'amazon-cognito-identity-js';
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';
import { startTestBackEnd, type TestClient } from '../client.testing';
import { demoPassword } from './demo-users';

let manager: TestClient;
beforeAll(async () => {
  manager = await startTestBackEnd();
});
// Undoes changed flags and token lifetimes, so that the tests don't depend on their order. The
// manager's token still works afterwards, because the reset doesn't replace `BackEnd.tokens`.
beforeEach(() => manager.ask('POST', '/api/dev/reset'));
afterAll(() => manager.backEnd.close());

it('users can sign in, unless the password is wrong or the user is disabled', async () => {
  // Signs in with the real client library against the local user pool, and turns its callbacks
  // into a promise.
  const signIn = (email: string, password: string) =>
    new Promise<string>((resolve, reject) => {
      const pool = new CognitoUserPool({
        UserPoolId: 'local_Demo00001',
        ClientId: 'local-till',
        endpoint: `${manager.backEnd.address}/cloud/user-pool`,
      });
      const user = new CognitoUser({ Username: email, Pool: pool });
      // With this flow, the library sends the password itself. Its default flow would use the SRP
      // protocol instead.
      user.setAuthenticationFlowType('USER_PASSWORD_AUTH');
      user.authenticateUser(new AuthenticationDetails({ Username: email, Password: password }), {
        onSuccess: (session) => resolve(session.getIdToken().getJwtToken()),
        onFailure: reject,
      });
    });

  const token = await signIn('cashier@example.com', demoPassword);
  // The request shows that the token from the library's session is one that `identify` accepts.
  const taxes = await fetch(`${manager.backEnd.address}/api/taxes`, {
    headers: { Authorization: `Bearer ${token}` },
  });
  expect(taxes.status).toBe(200);
  await expect(signIn('cashier@example.com', 'wrong')).rejects.toThrow('Incorrect username or password.');
  await expect(signIn('disabled@example.com', demoPassword)).rejects.toThrow('User is disabled.');
});

it('refuses a missing, forged, expired or revoked token with status 401', async () => {
  const { address } = manager.backEnd;
  expect((await fetch(`${address}/api/taxes`)).status).toBe(401);
  // The token has three non-empty parts, so it gets past the format check in `read` and fails at
  // the signature.
  const forged = 'Bearer eyJhbGciOiJub25lIn0.eyJzdWIiOiIxIn0.AA';
  expect((await fetch(`${address}/api/taxes`, { headers: { Authorization: forged } })).status).toBe(401);

  // With a lifetime of 0, `exp` equals `iat`, which is never later than the current time. The
  // token has therefore expired as soon as it is issued.
  await manager.ask('POST', '/api/dev/token-lifetime', { seconds: 0 });
  const late = await manager.as('cashier@example.com');
  expect((await late.send('GET', '/api/taxes')).status).toBe(401);

  await manager.ask('POST', '/api/dev/token-lifetime', {});
  // A new sign-in is needed, because the earlier token keeps the `exp` that it was issued with.
  const cashier = await manager.as('cashier@example.com');
  expect((await cashier.send('GET', '/api/taxes')).status).toBe(200);
  await manager.ask('POST', '/api/dev/expire-token', { email: 'cashier@example.com' });
  expect((await cashier.send('GET', '/api/taxes')).status).toBe(401);
  // Revocations are counted per user, so the manager's token stays valid when the cashier's tokens
  // are revoked.
  expect((await manager.send('GET', '/api/taxes')).status).toBe(200);
});

it('shows each merchant only its own locations, staff and notifications', async () => {
  const north = await manager.as('owner@north.example.com');
  expect((await north.send('GET', '/api/merchants?email=manager@example.com')).status).toBe(403);
  expect((await north.send('GET', '/api/stock-location')).body).toMatchObject([{ id: 101, name: 'Tabuk' }]);
  // ID 1 exists, but it belongs to Sara of the merchant `demo`.
  expect((await north.send('GET', '/api/users/user-name/1')).status).toBe(404);

  // Takes three steps that build on each other: the merchant record contains a token for
  // documents, this token is exchanged for a session, and the session is sent as a header with the
  // query. The query has no filter, so any restriction to the merchant has to come from the back
  // end.
  const notifications = async (client: TestClient, email: string) => {
    const record = await client.ask('GET', `/api/merchants?email=${email}`);
    const { session } = await client.ask('POST', '/cloud/documents/session', {
      token: record['custom:firebase_token'],
    });
    const answer = await fetch(`${manager.backEnd.address}/cloud/documents/notifications/query`, {
      method: 'POST',
      headers: { 'X-Document-Session': String(session) },
      body: JSON.stringify({ where: [], orderBy: { field: 'create', direction: 'desc' } }),
    });
    const documents = (await answer.json()) as { data: { oid: string[] } }[];
    return new Set(documents.flatMap(({ data }) => data.oid));
  };
  expect(await notifications(north, 'owner@north.example.com')).toEqual(new Set(['north', 'null']));
  expect(await notifications(manager, 'manager@example.com')).toEqual(new Set(['demo', 'demo-1', 'null']));
});

it('when a feature flag is changed, the back end notifies the apps that are currently open', async () => {
  const { address } = manager.backEnd;
  const events = (await fetch(`${address}/cloud/events`)).body
    ?.pipeThrough(new TextDecoderStream())
    .getReader();
  // The first event has to be read before the flag is changed. Otherwise, the next read would
  // return this event instead of the one about the flags.
  expect((await events?.read())?.value).toContain('connected');
  await manager.ask('POST', '/api/dev/flag', {
    email: 'cashier@example.com',
    flag: 'pos-reborn-mobile',
    on: true,
  });
  expect((await events?.read())?.value).toContain('data: flags');
  // Ends the event stream, which would otherwise stay open after the test.
  await events?.cancel();
  expect(await manager.ask('GET', '/cloud/flags?key=cashier@example.com')).toMatchObject({
    'pos-reborn-mobile': true,
  });

  await manager.as('cashier@example.com');
  const log = JSON.stringify((await manager.send('GET', '/api/dev/log?path=/cloud/user-pool')).body);
  // Proves that a sign-in was logged. Without this check, an empty log would also pass the check
  // for the password.
  expect(log).toContain('cashier@example.com');
  expect(log).not.toContain(demoPassword);
});
