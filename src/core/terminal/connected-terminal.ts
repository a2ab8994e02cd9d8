import type { Terminal } from '../back-end/api-service';
import { parseJson } from '../storage/parse-json';
import { LocalKey } from '../storage/storage-keys';
import type { StorageService } from '../storage/storage-service';

/** The card terminal that is assigned to this phone. Only the ID of the terminal (`tid`) is always known. */
export type ConnectedTerminal = Partial<Terminal> & Pick<Terminal, 'tid'>;

export function connectedTerminal(storage: StorageService): ConnectedTerminal | undefined {
  const terminal = parseJson<ConnectedTerminal>(storage.getItem(LocalKey.connectedTerminal));
  return terminal?.tid ? terminal : undefined;
}
