import { inject } from '@angular/core';
import { InitState, type NgxsNextPluginFn, UpdateState } from '@ngxs/store/plugins';
import { type Observable, tap } from 'rxjs';
import { parseJson } from '../core/storage/parse-json';
import { LocalKey } from '../core/storage/storage-keys';
import { StorageService } from '../core/storage/storage-service';

type StoreState = Readonly<Record<string, object>>;

/**
 * Store plugin: keeps a copy of the whole state in the local store and starts from it, so that a
 * till that opens without a network still has its settings and print templates.
 */
export function persistState(
  state: StoreState,
  action: unknown,
  next: NgxsNextPluginFn,
): Observable<StoreState> {
  const storage = inject(StorageService);
  const storedCopy = () => parseJson<StoreState>(storage.getItem(LocalKey.state)) ?? {};
  const added = addedStates(state, action);
  const before = added ? { ...state, ...withStored(added, storedCopy()) } : state;
  return (next(before, action) as Observable<StoreState>).pipe(
    tap((after) => {
      if (after === before) return;
      // States that a later screen brings are not in the store yet, but in its copy.
      const copy = JSON.stringify({ ...storedCopy(), ...after });
      if (copy !== storage.getItem(LocalKey.state)) storage.setItem(LocalKey.state, copy);
    }),
  );
}

/** The states, as they begin, that join the store with this action. */
function addedStates(state: StoreState, action: unknown): StoreState | undefined {
  if (action instanceof InitState) return state;
  return action instanceof UpdateState ? action.addedStates : undefined;
}

function withStored(added: StoreState, stored: StoreState): StoreState {
  return Object.fromEntries(
    Object.entries(added).map(([name, defaults]) => [name, { ...defaults, ...stored[name] }]),
  );
}
