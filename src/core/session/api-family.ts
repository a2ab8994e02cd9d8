import { inject, Service } from '@angular/core';
import { parseJson } from '../storage/parse-json';
import { LocalKey } from '../storage/storage-keys';
import { StorageService } from '../storage/storage-service';

/** The back end has an older and a newer API. This service tells which one to use for the signed-in user. */
@Service()
export class ApiFamily {
  private readonly storage = inject(StorageService);

  /** Whether the app uses the newer of the back end's two APIs. This is `false` before the first sign-in. */
  get isNewer(): boolean {
    return parseJson<boolean>(this.storage.getItem(LocalKey.posReborn)) ?? false;
  }
}
