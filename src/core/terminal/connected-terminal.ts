import type { Terminal } from '../back-end/api-service';
import { parseJson } from '../storage/parse-json';
import { LocalKey } from '../storage/storage-keys';
import type { StorageService } from '../storage/storage-service';

/** The card terminal that this phone acts as, with the back end's last data about it. */
export type ConnectedTerminal = Partial<Terminal> & Pick<Terminal, 'tid'>;

export function connectedTerminal(storage: StorageService): ConnectedTerminal | undefined {
  const terminal = parseJson<ConnectedTerminal>(storage.getItem(LocalKey.connectedTerminal));
  return terminal?.tid ? terminal : undefined;
}
