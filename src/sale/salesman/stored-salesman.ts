import { parseJson } from '../../core/storage/parse-json';
import { LocalKey } from '../../core/storage/storage-keys';
import type { StorageService } from '../../core/storage/storage-service';
import type { AssignedSalesman } from '../cart/cart-service';

/** Who is credited with this sale and the next ones. */
export function storedSalesman(storage: StorageService): AssignedSalesman | null {
  return parseJson<AssignedSalesman>(storage.getItem(LocalKey.salesmanDetails));
}
