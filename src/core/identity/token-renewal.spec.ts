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
  ['who comes later waits for the same sign-in', [asked], 'renew'],
  ['an older token is only replaced', [asked, { name: 'renewed', session, token: 'second' }], 'repeat'],
  ['a silent pool is left alone', [asked, { name: 'pool silent', session, now: 0 }], 'no answer', 29],
  ['a silent pool is asked again', [asked, { name: 'pool silent', session, now: 0 }], 'renew', 30],
  ['a refusal is for the user', [asked, { name: 'pool refused', session }], 'user', 9999],
  ['a new token that is refused too', [{ name: 'token refused', session, token: 'first' }], 'user', 9999],
  ['the refusal of a token since replaced', [{ name: 'token refused', session, token: 'older' }], 'renew'],
  ['a sign-out ends all of it', [asked, { name: 'signed out' }], 'none'],
  ['nothing is repeated for the next user', [asked, { name: 'signed in', token: 'other' }], 'none'],
])('after a 401: %s', (_, events, remedy, secondsLater = 0) => {
  const state = [signedIn, ...events].reduce(afterEvent, signedOut);
  expect(remedyFor(state, { session, token: 'first' }, secondsLater * 1000)).toBe(remedy);
});

it('ignores an answer of the user pool to a sign-in that has ended', () => {
  const next = [signedIn, asked, signedIn].reduce(afterEvent, signedOut);
  expect(afterEvent(next, { name: 'renewed', session, token: 'late' })).toBe(next);
  expect(afterEvent(next, { name: 'pool refused', session })).toBe(next);
});
