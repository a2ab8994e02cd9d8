import { computed, inject, type Signal } from '@angular/core';
import { PermissionKey } from '../../../core/app-constants';
import { PermissionService } from '../../../core/permissions/permission-service';
import { SignedInUser } from '../../../core/session/signed-in-user';
import { SaleCartService } from '../sale-cart-service';

/**
 * Whether the signed-in user may delete lines from the cart. This usually needs a permission. If a product can't be
 * sold and blocks the whole sale, every user may delete lines, so that the customer can buy the other products.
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
