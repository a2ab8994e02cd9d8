import { inject, Service } from '@angular/core';
import { Router } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { LoaderService } from '../core/messages/loader-service';
import { PermissionHelperService } from '../core/permissions/permission-helper-service';
import { LocalKey } from '../core/storage/storage-keys';
import { StorageService } from '../core/storage/storage-service';
import { sellPageUrl } from '../registers/sell-page-url';
import { SubscribedApps } from '../state/subscribed-apps';

/** Where a signed-in user begins. */
@Service()
export class FirstPageService {
  private readonly router = inject(Router);
  private readonly navigation = inject(NavController);
  private readonly loader = inject(LoaderService);
  private readonly storage = inject(StorageService);
  private readonly permissions = inject(PermissionHelperService);
  private readonly apps = inject(SubscribedApps);

  private opening: Promise<void> | undefined;

  address(): string {
    if (this.mayBeDashboard()) return '/app-dashboard';
    if (!this.storage.getItem(LocalKey.registerId)) return '/select-location-register';
    return sellPageUrl(this.storage);
  }

  mayBeDashboard(): boolean {
    return this.permissions.checkDashboardPermission(this.apps.isExpenseInstalled());
  }

  /** A page of a signed-in user is open. Before the first page there is "/". */
  get isTillOpen(): boolean {
    return this.router.url !== '/' && !this.router.url.startsWith('/auth/');
  }

  /**
   * Opens it, or stays on the page on which the app was reloaded. Of two calls at once, each of which would cancel
   * the other's navigation, the second joins the first.
   */
  open(): Promise<void> {
    return (this.opening ??= this.navigate().finally(() => (this.opening = undefined)));
  }

  private async navigate(): Promise<void> {
    await this.loader.hideLoader();
    const { pathname, search } = window.location;
    if (pathname !== '/' && !/^\/auth(\/|$)/.test(pathname)) {
      const address = pathname + search;
      if (await this.router.navigateByUrl(address, { replaceUrl: true })) return;
      // An address from another version of the app, say: the first screen is never blank.
    }
    await this.navigation.navigateRoot(this.address(), { replaceUrl: true });
  }
}
