import { inject } from '@angular/core';
import { type CanActivateFn, Router } from '@angular/router';
import { StorageService } from './storage-service';

/**
 * Guards a page that needs a stored value, such as the ID of the register. If the value is missing, the page with the
 * URL `otherwise` opens instead.
 */
export const requireStored =
  (key: string, otherwise: string): CanActivateFn =>
  () =>
    inject(StorageService).getItem(key) !== null || inject(Router).parseUrl(otherwise);
