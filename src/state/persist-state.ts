import { inject } from '@angular/core';
import { InitState, type NgxsNextPluginFn, UpdateState } from '@ngxs/store/plugins';
import { type Observable, tap } from 'rxjs';
import { parseJson } from '../core/storage/parse-json';
import { LocalKey } from '../core/storage/storage-keys';
import { StorageService } from '../core/storage/storage-service';

type StoreState = Readonly<Record<string, object>>;

/**
 * A plugin for the store. It saves the whole state on the device after every change. The app starts with the saved
 * state, so that it has its settings and print templates even without a network.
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
      // Some pages add their own part to the state when they open. Until then, this part is missing in `after`. Keep
      // the part that was saved earlier.
      const copy = JSON.stringify({ ...storedCopy(), ...after });
      if (copy !== storage.getItem(LocalKey.state)) storage.setItem(LocalKey.state, copy);
    }),
  );
}

/** If this action adds parts of the state to the store, returns these parts with their initial values. */
function addedStates(state: StoreState, action: unknown): StoreState | undefined {
  if (action instanceof InitState) return state;
  return action instanceof UpdateState ? action.addedStates : undefined;
}

function withStored(added: StoreState, stored: StoreState): StoreState {
  return Object.fromEntries(
    Object.entries(added).map(([name, defaults]) => [name, { ...defaults, ...stored[name] }]),
  );
}
