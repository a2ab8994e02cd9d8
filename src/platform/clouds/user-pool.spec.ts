/*
 * Checks sign-in and the remembered user of `CognitoUserPool` against a faked `fetch`, so the real
 * SDK runs but no request leaves the browser. `poolAnswers` sets the reply for the requests that
 * follow. Local storage is shared by the tests, so it is emptied before each one.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { CognitoUserPool, SignInRefusedError } from './user-pool';

const settings = { userPoolId: 'local-1_pool', clientId: 'client', endpoint: '/pool' };
/**
 * The SDK decodes the middle part of a token as JSON, so it has to be valid Base64. The signature
 * can be any text here.
 */
const idToken = `header.${btoa(JSON.stringify({ sub: '1', iat: 1, exp: 9_999_999_999 }))}.signature`;

beforeEach(() => localStorage.clear());
afterEach(() => vi.restoreAllMocks());

it('after a restart, the name of the last user is still known, but the password and the tokens are not stored', async () => {
  const fetch = poolAnswers(200, {
    AuthenticationResult: { IdToken: idToken, AccessToken: idToken, RefreshToken: 'refresh' },
    ChallengeParameters: {},
  });
  expect(await new CognitoUserPool().signIn(settings, 'sara@shop.example', 'secret')).toBe(idToken);

  const [address, request] = fetch.mock.calls[0] ?? [];
  expect(address).toBe('/pool');
  expect(JSON.parse(request?.body as string)).toMatchObject({
    AuthFlow: 'USER_PASSWORD_AUTH',
    ClientId: 'client',
    AuthParameters: { USERNAME: 'sara@shop.example', PASSWORD: 'secret' },
  });
  // Comparing the whole storage, not just one key, also proves that no token or password was saved
  // under another key.
  expect(Object.values(localStorage)).toEqual(['sara@shop.example']);

  // A new instance starts with an empty in-memory map, so the name can only come from local
  // storage.
  const restarted = new CognitoUserPool();
  const user = await restarted.rememberedUser(settings);
  expect(user?.username).toBe('sara@shop.example');
  user?.signOut();
  expect(await restarted.rememberedUser(settings)).toBeNull();
  expect(localStorage.length).toBe(0);
});

it('throws a `SignInRefusedError` only if the server refuses the user, not if it is busy or can’t be reached', async () => {
  poolAnswers(400, { __type: 'NotAuthorizedException', message: 'User is disabled.' });
  const pool = new CognitoUserPool();
  await expect(pool.signIn(settings, 'a@b.example', 'secret')).rejects.toEqual(
    new SignInRefusedError('User is disabled.'),
  );

  poolAnswers(400, { __type: 'TooManyRequestsException', message: 'Slow down.' });
  await expect(pool.signIn(settings, 'a@b.example', 'secret')).rejects.not.toBeInstanceOf(SignInRefusedError);

  vi.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Failed to fetch'));
  await expect(pool.signIn(settings, 'a@b.example', 'secret')).rejects.toThrow('Network error');
  expect(await pool.rememberedUser(settings)).toBeNull();
});

function poolAnswers(status: number, body: unknown) {
  // Creates a new `Response` for each call, because a response body can be read only once.
  return vi
    .spyOn(globalThis, 'fetch')
    .mockImplementation(() => Promise.resolve(new Response(JSON.stringify(body), { status })));
}
