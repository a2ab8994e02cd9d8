import { computed, inject, type Signal } from '@angular/core';
import { PermissionKey } from '../../../core/app-constants';
import { PermissionService } from '../../../core/permissions/permission-service';
import { SignedInUser } from '../../../core/session/signed-in-user';
import { SaleCartService } from '../sale-cart-service';

/**
 * Whether the user may delete lines from the cart. Without the permission, this is only allowed if a product blocks the
 * whole sale.
 */
export function injectMayDelete(): Signal<boolean> {
  const cart = inject(SaleCartService);
  const permissions = inject(PermissionService);
  const user = inject(SignedInUser);
  const hasRight = computed(() => {
    // Read this signal, so that the permission is checked again when another user signs in while the page is open.
    user.current();
    return permissions.has(PermissionKey.DELETE_LINE);
  });
  return computed(() => hasRight() || cart.isUnsellable());
}
