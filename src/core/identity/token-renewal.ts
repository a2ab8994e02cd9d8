/**
 * What the app knows about the current sign-in: the token for requests, and whether the app may ask the user pool (the
 * sign-in server) for a new token.
 */
export interface SignInState {
  /**
   * This number changes whenever a user signs in or out. The app ignores the response to a request from an earlier
   * session, so that the response can't affect the next user.
   */
  readonly session: number;
  readonly token: string | null;
  readonly pool: PoolState;
}

type PoolState =
  | { readonly name: 'ready' }
  | { readonly name: 'asked' }
  /** The sign-in server didn't answer. The app asks it again only after `until` (in milliseconds since 1970). */
  | { readonly name: 'silent'; readonly until: number }
  /**
   * The sign-in server refused the stored password, so the user has to sign in. The app doesn't try this password
   * again, because the server locks an account after a few wrong passwords.
   */
  | { readonly name: 'refused' };

export type SignInEvent =
  | { readonly name: 'signed in'; readonly token: string }
  | { readonly name: 'signed out' }
  | { readonly name: 'pool asked' }
  | { readonly name: 'renewed'; readonly session: number; readonly token: string }
  | { readonly name: 'pool silent'; readonly session: number; readonly now: number }
  | { readonly name: 'pool refused'; readonly session: number }
  /** The back end refused a token that had just been renewed. Renewing it again wouldn't help. */
  | { readonly name: 'token refused'; readonly session: number; readonly token: string | null };

/** The session and the token with which a request was sent. */
export type RequestSignIn = Pick<SignInState, 'session' | 'token'>;

/**
 * What to do about a request that was answered with 401:
 * - `repeat`: repeat the request with the current token.
 * - `renew`: renew the token first.
 * - `no answer`: let the request fail as if there were no network, because the sign-in server doesn't answer.
 * - `none`: let the request fail with the status 401.
 * - `user`: ask the user to sign in again.
 */
export type Remedy = 'repeat' | 'renew' | 'no answer' | 'none' | 'user';

const SILENCE_MS = 30_000;

export const signedOut: SignInState = { session: 0, token: null, pool: { name: 'refused' } };

export function afterEvent(state: SignInState, event: SignInEvent): SignInState {
  switch (event.name) {
    case 'signed in':
      return { session: state.session + 1, token: event.token, pool: { name: 'ready' } };
    case 'signed out':
      return { ...signedOut, session: state.session + 1 };
    case 'pool asked':
      return { ...state, pool: { name: 'asked' } };
  }
  if (event.session !== state.session) return state;
  switch (event.name) {
    case 'renewed':
      return { ...state, token: event.token, pool: { name: 'ready' } };
    case 'pool silent':
      return { ...state, pool: { name: 'silent', until: event.now + SILENCE_MS } };
    case 'pool refused':
      return { ...state, pool: { name: 'refused' } };
    case 'token refused':
      return event.token === state.token ? { ...state, pool: { name: 'refused' } } : state;
  }
}

export function remedyFor({ session, token, pool }: SignInState, sent: RequestSignIn, now: number): Remedy {
  if (sent.session !== session) return 'none';
  if (sent.token !== token) return 'repeat';
  switch (pool.name) {
    case 'ready':
    case 'asked':
      return 'renew';
    case 'silent':
      return now < pool.until ? 'no answer' : 'renew';
    case 'refused':
      return 'user';
  }
}
