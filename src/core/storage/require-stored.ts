import { inject } from '@angular/core';
import { type CanActivateFn, Router } from '@angular/router';
import { StorageService } from './storage-service';

/**
 * For pages that need a stored value, such as the register's ID. If it is missing, the page `otherwise` opens instead.
 */
export const requireStored =
  (key: string, otherwise: string): CanActivateFn =>
  () =>
    inject(StorageService).getItem(key) !== null || inject(Router).parseUrl(otherwise);
