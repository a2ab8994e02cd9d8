import { inject } from '@angular/core';
import { InitState, type NgxsNextPluginFn, UpdateState } from '@ngxs/store/plugins';
import { type Observable, tap } from 'rxjs';
import { parseJson } from '../core/storage/parse-json';
import { LocalKey } from '../core/storage/storage-keys';
import { StorageService } from '../core/storage/storage-service';

type StoreState = Readonly<Record<string, object>>;

/**
 * A plugin for the NGXS store. It saves the whole state on the device after every change. The app starts with the saved
 * state, so that it has the shop's settings and print templates even without a network.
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
      // Some parts of the state are only added when a page that uses them opens. Until then, they are missing in
      // `after`, so keep their saved copies.
      const copy = JSON.stringify({ ...storedCopy(), ...after });
      if (copy !== storage.getItem(LocalKey.state)) storage.setItem(LocalKey.state, copy);
    }),
  );
}

/**
 * Returns the parts of the state that this action adds, with their initial values, or `undefined` if it adds none.
 * Parts are added when the app starts, and when the user opens a page that has its own part.
 */
function addedStates(state: StoreState, action: unknown): StoreState | undefined {
  if (action instanceof InitState) return state;
  return action instanceof UpdateState ? action.addedStates : undefined;
}

function withStored(added: StoreState, stored: StoreState): StoreState {
  return Object.fromEntries(
    Object.entries(added).map(([name, defaults]) => [name, { ...defaults, ...stored[name] }]),
  );
}
