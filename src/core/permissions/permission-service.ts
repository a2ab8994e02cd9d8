/*
 * Checks a permission against the list stored on the device. The list is read and parsed again on
 * each call, so a newly stored list counts at once. Without a list, the answer is false.
 */
import { inject, Service } from '@angular/core';
import type { PermissionKey } from '../app-constants';
import type { UserPermissionEntry } from '../session/merchant-record';
import { parseJson } from '../storage/parse-json';
import { LocalKey } from '../storage/storage-keys';
import { StorageService } from '../storage/storage-service';

@Service()
export class PermissionService {
  private readonly storage = inject(StorageService);

  has(eventPath: PermissionKey): boolean {
    const granted = parseJson<UserPermissionEntry[]>(this.storage.getItem(LocalKey.userPermissions));
    return granted?.some((entry) => entry.eventPath === eventPath) ?? false;
  }
}
