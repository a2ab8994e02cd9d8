import { computed, inject, type Signal } from '@angular/core';
import { PermissionKey } from '../../../core/app-constants';
import { PermissionService } from '../../../core/permissions/permission-service';
import { SignedInUser } from '../../../core/session/signed-in-user';
import { SaleCartService } from '../sale-cart-service';

/** Whether this user may take lines out of the cart: by right, or because it could never be sold otherwise. */
export function injectMayDelete(): Signal<boolean> {
  const cart = inject(SaleCartService);
  const permissions = inject(PermissionService);
  const user = inject(SignedInUser);
  const hasRight = computed(() => {
    // A page may outlast its user.
    user.current();
    return permissions.has(PermissionKey.DELETE_LINE);
  });
  return computed(() => hasRight() || cart.isStuck());
}
