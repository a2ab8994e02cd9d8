/*
 * Checks the sign-in's state transitions without a server or a real clock, because the tests pass
 * in all times as numbers. Each test folds a list of events into a state with `afterEvent`,
 * starting from `signedOut`. The table then asks `remedyFor` about a request sent with the first
 * token, while the last test feeds late answers to `afterEvent`.
 */
import { expect, it } from 'vitest';
import { afterEvent, remedyFor, signedOut, type Remedy, type SignInEvent } from './token-renewal';

const signedIn: SignInEvent = { name: 'signed in', token: 'first' };
const asked: SignInEvent = { name: 'pool asked' };
/**
 * `signedOut` has session 0 and a sign-in adds 1, so this is the session of the first sign-in.
 */
const session = 1;

/**
 * In each case, the back end answers a request with 401. `events` lists what has happened between the request and this
 * answer. The `Remedy` is what the app should do next, for example repeat the request.
 */
it.each<[what: string, events: SignInEvent[], Remedy, secondsLater?: number]>([
  ['the token is renewed', [], 'renew'],
  ['the request waits for a running renewal', [asked], 'renew'],
  [
    'the request is repeated with the newer token',
    [asked, { name: 'renewed', session, token: 'second' }],
    'repeat',
  ],
  [
    'a user pool that gave no answer isn’t asked again for 30 seconds',
    [asked, { name: 'pool silent', session, now: 0 }],
    'no answer',
    29,
  ],
  [
    'a user pool that gave no answer is asked again after 30 seconds',
    [asked, { name: 'pool silent', session, now: 0 }],
    'renew',
    30,
  ],
  [
    'the user has to sign in if the user pool refuses the stored password',
    [asked, { name: 'pool refused', session }],
    'user',
    9999,
  ],
  [
    'the user has to sign in if even a new token was refused',
    [{ name: 'token refused', session, token: 'first' }],
    'user',
    9999,
  ],
  ['the refusal of an older token is ignored', [{ name: 'token refused', session, token: 'older' }], 'renew'],
  ['the request isn’t repeated after a sign-out', [asked, { name: 'signed out' }], 'none'],
  ['the request isn’t repeated for the next user', [asked, { name: 'signed in', token: 'other' }], 'none'],
])('when the back end answers a request with 401, %s', (_, events, remedy, secondsLater = 0) => {
  const state = [signedIn, ...events].reduce(afterEvent, signedOut);
  // A silence reported at 0 lasts until 30,000 ms: 29,000 is still below that limit, 30,000 no
  // longer is.
  expect(remedyFor(state, { session, token: 'first' }, secondsLater * 1000)).toBe(remedy);
});

it('ignores the answer to a token renewal if the user has signed in again in the meantime', () => {
  const next = [signedIn, asked, signedIn].reduce(afterEvent, signedOut);
  // The second sign-in began session 2, so answers for session 1 must return the same state
  // object, not merely an equal copy.
  expect(afterEvent(next, { name: 'renewed', session, token: 'late' })).toBe(next);
  expect(afterEvent(next, { name: 'pool refused', session })).toBe(next);
});
