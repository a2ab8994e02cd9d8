import { inject, Service } from '@angular/core';
import { parseJson } from '../storage/parse-json';
import { LocalKey } from '../storage/storage-keys';
import { StorageService } from '../storage/storage-service';

/** Knows through which of the two API families the user sells. */
@Service()
export class ApiFamily {
  private readonly storage = inject(StorageService);

  /** Before the first sign-in, this is `false`. */
  get isNewer(): boolean {
    return parseJson<boolean>(this.storage.getItem(LocalKey.posReborn)) ?? false;
  }
}
