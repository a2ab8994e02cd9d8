import { LocalKey } from '../../core/storage-keys';
import { parseJson } from '../../core/parse-json';
import type { StorageService } from '../../core/storage-service';

/** The card terminal that this phone has become. */
export interface ConnectedTerminal {
  /** what the back end gives a token for */
  readonly tid: string;
}

export function connectedTerminal(storage: StorageService): ConnectedTerminal | undefined {
  const terminal = parseJson<ConnectedTerminal>(storage.getItem(LocalKey.connectedTerminal));
  return terminal?.tid ? terminal : undefined;
}
