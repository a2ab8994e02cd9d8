import { inject, Service } from '@angular/core';
import { Store } from '@ngxs/store';
import { firstValueFrom } from 'rxjs';
import { OnlineOfflineService } from '../core/connection/online-offline-service';
import { answerOf, SIDE_ANSWER_LIMIT_MS } from '../core/http/answer-of';
import { PermissionHelperService } from '../core/permissions/permission-helper-service';
import { parseJson } from '../core/storage/parse-json';
import { LocalKey } from '../core/storage/storage-keys';
import { StorageService } from '../core/storage/storage-service';
import { SharedState } from './shared-state';
import { SetSubscribedApps } from './shared-state-actions';

/** What the dashboard has to know without a network. */
interface DashboardDetails {
  readonly isExpenseInstalled?: boolean;
}

/** What the merchant has beside the till: an app for expenses opens more of the dashboard. */
@Service()
export class SubscribedApps {
  private readonly store = inject(Store);
  private readonly storage = inject(StorageService);
  private readonly connection = inject(OnlineOfflineService);
  private readonly permissions = inject(PermissionHelperService);

  private readonly known = this.store.selectSignal(SharedState.getSubscribedApps);

  /** Without an answer the last known apps hold. */
  async load(): Promise<void> {
    const loaded = firstValueFrom(this.store.dispatch(new SetSubscribedApps()), { defaultValue: undefined });
    await answerOf(loaded, SIDE_ANSWER_LIMIT_MS).catch((error: unknown) =>
      console.warn('The subscribed apps may be old.', error),
    );
  }

  /** For when the sign-in got no answer: every merchant has some. */
  async loadMissing(): Promise<void> {
    if (this.known().length > 0) return;
    await this.load();
    if (this.known().length > 0) this.keep();
  }

  /** For when there is no network. */
  keep(): void {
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
