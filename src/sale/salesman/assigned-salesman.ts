import { parseJson } from '../../core/parse-json';
import { LocalKey } from '../../core/storage-keys';
import type { StorageService } from '../../core/storage-service';

/** Who is credited with this sale and the next ones, as the device stores it. */
export interface AssignedSalesman {
  readonly id: number;
  readonly name: string;
}

export function storedSalesman(storage: StorageService): AssignedSalesman | null {
  return parseJson<AssignedSalesman>(storage.getItem(LocalKey.salesmanDetails));
}
