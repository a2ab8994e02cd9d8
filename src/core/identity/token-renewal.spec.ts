import { expect, it } from 'vitest';
import { afterEvent, remedyFor, signedOut, type Remedy, type SignInEvent } from './token-renewal';

const signedIn: SignInEvent = { name: 'signed in', token: 'first' };
const asked: SignInEvent = { name: 'pool asked' };
const session = 1;

/**
 * In each case, a request is sent with the token "first" right after the sign-in. These events follow, and then the
 * request is answered with 401.
 */
it.each<[what: string, events: SignInEvent[], Remedy, secondsLater?: number]>([
  ['an expired token is renewed', [], 'renew'],
  ['a later request waits for the same renewal', [asked], 'renew'],
  ['the request gets the newer token', [asked, { name: 'renewed', session, token: 'second' }], 'repeat'],
  ['a silent user pool gets a pause', [asked, { name: 'pool silent', session, now: 0 }], 'no answer', 29],
  ['the pool is asked again after a pause', [asked, { name: 'pool silent', session, now: 0 }], 'renew', 30],
  ['the user has to sign in if the pool refuses', [asked, { name: 'pool refused', session }], 'user', 9999],
  ['new tokens fail: the user signs in', [{ name: 'token refused', session, token: 'first' }], 'user', 9999],
  ['the refusal of an older token is ignored', [{ name: 'token refused', session, token: 'older' }], 'renew'],
  ['nothing is done after a sign-out', [asked, { name: 'signed out' }], 'none'],
  ['no request is repeated for the next user', [asked, { name: 'signed in', token: 'other' }], 'none'],
])('after a 401: %s', (_, events, remedy, secondsLater = 0) => {
  const state = [signedIn, ...events].reduce(afterEvent, signedOut);
  expect(remedyFor(state, { session, token: 'first' }, secondsLater * 1000)).toBe(remedy);
});

it('ignores an answer of the user pool to a sign-in that has ended', () => {
  const next = [signedIn, asked, signedIn].reduce(afterEvent, signedOut);
  expect(afterEvent(next, { name: 'renewed', session, token: 'late' })).toBe(next);
  expect(afterEvent(next, { name: 'pool refused', session })).toBe(next);
});
