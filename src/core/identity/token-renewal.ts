/** What the device knows of its sign-in: the token that requests carry, and who may ask the user pool for another. */
export interface SignInState {
  /** Changes with every sign-in by hand and every sign-out: what began before goes on for nobody else. */
  readonly session: number;
  readonly token: string | null;
  readonly pool: PoolState;
}

type PoolState =
  | { readonly name: 'ready' }
  | { readonly name: 'asked' }
  /** It gave no answer and is left alone for a while. */
  | { readonly name: 'silent'; readonly until: number }
  /** Pools lock an account after a few wrong passwords: from here only the user leads on. */
  | { readonly name: 'refused' };

export type SignInEvent =
  | { readonly name: 'signed in'; readonly token: string }
  | { readonly name: 'signed out' }
  | { readonly name: 'pool asked' }
  | { readonly name: 'renewed'; readonly session: number; readonly token: string }
  | { readonly name: 'pool silent'; readonly session: number; readonly now: number }
  | { readonly name: 'pool refused'; readonly session: number }
  /** The back end said no to a request that was repeated with a new token. */
  | { readonly name: 'token refused'; readonly session: number; readonly token: string | null };

/** The sign-in under which a request went out. */
export type Sent = Pick<SignInState, 'session' | 'token'>;

/**
 * What to do about an answer of 401: repeat the request with the token of now, have the pool asked first, take it
 * for no answer while the pool gives none, leave it at the failure, or let the user sign in.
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

export function remedyFor({ session, token, pool }: SignInState, sent: Sent, now: number): Remedy {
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
