import { computed, inject, type Signal } from '@angular/core';
import { PermissionKey } from '../../../core/app-constants';
import { CommonService } from '../../../core/common-service';
import { SaleCartService } from '../sale-cart-service';

/** Whether this user may take lines out of the cart: by right, or because it could never be sold otherwise. */
export function injectMayDelete(): Signal<boolean> {
  const cart = inject(SaleCartService);
  const hasRight = inject(CommonService).checkPermission(PermissionKey.DELETE_LINE);
  return computed(() => hasRight || cart.isStuck());
}
