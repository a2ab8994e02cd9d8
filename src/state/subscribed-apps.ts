import { inject, Service } from '@angular/core';
import { Store } from '@ngxs/store';
import { firstValueFrom } from 'rxjs';
import { OnlineOfflineService } from '../core/connection/online-offline-service';
import { answerOf, OPTIONAL_ANSWER_LIMIT_MS } from '../core/http/answer-of';
import { PermissionHelperService } from '../core/permissions/permission-helper-service';
import { parseJson } from '../core/storage/parse-json';
import { LocalKey } from '../core/storage/storage-keys';
import { StorageService } from '../core/storage/storage-service';
import { SharedState } from './shared-state';
import { SetSubscribedApps } from './shared-state-actions';

/**
 * Says whether the merchant has the add-on app for expenses. The dashboard shows the net income only for these
 * merchants, because it is calculated from the expenses. Stored on the device, so that the dashboard also knows this
 * offline.
 */
interface DashboardDetails {
  readonly isExpenseInstalled?: boolean;
}

/**
 * Loads the list of apps that the merchant has subscribed to. The dashboard shows the net income only if this list
 * contains the app for expenses.
 */
@Service()
export class SubscribedApps {
  private readonly store = inject(Store);
  private readonly storage = inject(StorageService);
  private readonly connection = inject(OnlineOfflineService);
  private readonly permissions = inject(PermissionHelperService);

  private readonly known = this.store.selectSignal(SharedState.getSubscribedApps);

  /**
   * Loads the list of add-on apps that the merchant has subscribed to. If the back end doesn't answer, the last known
   * list stays.
   */
  async load(): Promise<void> {
    const loaded = firstValueFrom(this.store.dispatch(new SetSubscribedApps()), { defaultValue: undefined });
    await answerOf(loaded, OPTIONAL_ANSWER_LIMIT_MS).catch((error: unknown) =>
      console.warn('The subscribed apps could not be loaded. The app uses the last known list.', error),
    );
  }

  /**
   * Loads the list of subscribed apps if it is empty. Every merchant has subscribed to at least one app, so an empty
   * list means that the request at sign-in has failed.
   */
  async loadMissing(): Promise<void> {
    if (this.known().length > 0) return;
    await this.load();
    if (this.known().length > 0) this.storeForDashboard();
  }

  /**
   * Stores on the device whether the merchant has subscribed to the app for expenses, because the dashboard also has to
   * know this when the device is offline.
   */
  storeForDashboard(): void {
    const details: DashboardDetails = { isExpenseInstalled: this.isExpenseInstalled() };
    this.storage.setItem(LocalKey.dashboardDetails, JSON.stringify(details));
  }

  isExpenseInstalled(): boolean {
    if (!this.connection.isOnline) {
      const details = parseJson<DashboardDetails>(this.storage.getItem(LocalKey.dashboardDetails));
      return details?.isExpenseInstalled ?? false;
    }
    return this.permissions.isExpenseAppInstalled(this.known());
  }
}
