import { inject } from '@angular/core';
import { type CanActivateFn, Router } from '@angular/router';
import { LocalKey } from '../core/storage/storage-keys';
import { StorageService } from '../core/storage/storage-service';

/** For pages that work on the device's register: where it has none, one is chosen first. */
export const requireRegister: CanActivateFn = () =>
  inject(StorageService).getItem(LocalKey.registerId) !== null ||
  inject(Router).parseUrl('/select-location-register');
