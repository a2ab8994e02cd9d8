import { getActionTypeFromInstance, InitState, type NgxsNextPluginFn } from '@ngxs/store/plugins';
import { type Observable, tap } from 'rxjs';

type StoreState = Readonly<Record<string, object>>;

const KEY = '@@STATE';

/**
 * Store plugin: keeps a copy of the whole state in the local store and starts from it, so that a
 * till that opens without a network still has its settings and print templates.
 */
export function persistState(
  state: StoreState,
  action: unknown,
  next: NgxsNextPluginFn,
): Observable<StoreState> {
  const before = getActionTypeFromInstance(action) === InitState.type ? withStoredCopy(state) : state;
  return (next(before, action) as Observable<StoreState>).pipe(
    tap((after) => {
      if (after === before) return;
      const copy = JSON.stringify(withoutLookUps(after));
      if (copy !== localStorage.getItem(KEY)) localStorage.setItem(KEY, copy);
    }),
  );
}

/** What a search found changes with every word typed, may fill the store, and is never wanted back. */
function withoutLookUps({ DashboardStateModel: dashboard, ...others }: StoreState): object {
  return { ...others, DashboardStateModel: { ...dashboard, products: undefined, product: undefined } };
}

function withStoredCopy(state: StoreState): StoreState {
  const stored = JSON.parse(localStorage.getItem(KEY) ?? '{}') as StoreState;
  return Object.fromEntries(
    Object.entries(state).map(([name, defaults]) => [name, { ...defaults, ...stored[name] }]),
  );
}
