/*
 * Looks up how far a sync has got by its key in `config`, passing `null` to `parseJson` if there
 * is no row.
 */
import type { ApiConfigKey } from '../../core/app-constants';
import { parseJson } from '../../core/storage/parse-json';
import type { LocalDatabase } from './local-database';
import type { SyncCursor } from './server-answers';

export async function readSyncCursor(
  { config }: LocalDatabase,
  key: ApiConfigKey,
): Promise<SyncCursor | null> {
  const row = await config.get(key);
  return parseJson<SyncCursor>((row?.value as string | undefined) ?? null);
}
