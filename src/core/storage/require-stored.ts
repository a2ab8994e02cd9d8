import { inject } from '@angular/core';
import { type CanActivateFn, Router } from '@angular/router';
import { StorageService } from './storage-service';

/** For pages that work on something the device has chosen: where it has none, another page comes first. */
export const requireStored =
  (key: string, otherwise: string): CanActivateFn =>
  () =>
    inject(StorageService).getItem(key) !== null || inject(Router).parseUrl(otherwise);
