import { inject, Service } from '@angular/core';
import { Router } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { LoaderService } from '../core/messages/loader-service';
import { PermissionHelperService } from '../core/permissions/permission-helper-service';
import { LocalKey } from '../core/storage/storage-keys';
import { StorageService } from '../core/storage/storage-service';
import { sellPageUrl } from '../registers/sell-page-url';
import { SubscribedApps } from '../state/subscribed-apps';

/**
 * Opens the user's home page after the sign-in: the dashboard, the page for choosing a register, or the sell page.
 */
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

  /** Whether a page for signed-in users is open. The URL is "/" until the first page opens. */
  get isUserPageOpen(): boolean {
    return this.router.url !== '/' && !this.router.url.startsWith('/auth/');
  }

  /**
   * Opens the user's home page or, after a reload of the app, the page that was open before the reload. Two calls at
   * the same time share one navigation, because a second navigation would cancel the first one.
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
      // The router couldn't open this URL, for example because it is from another version of the app. Open the user's
      // home page instead, so that the screen isn't blank.
    }
    await this.navigation.navigateRoot(this.address(), { replaceUrl: true });
  }
}
