import { Component, computed, DestroyRef, effect, inject, untracked } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { NavigationSkipped, Router } from '@angular/router';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';
import { cashOutline, notificationsOutline } from 'ionicons/icons';
import { defer, filter, map, merge, repeat, skip, timer } from 'rxjs';
import { DAY_MS, startOfDay } from '../components/date-range/date-range';
import { OfflineModeComponent } from '../components/offline-mode/offline-mode-component';
import { OverlayService } from '../components/overlays/overlay-service';
import { HeaderActionComponent } from '../components/page/header-action-component';
import { HeaderComponent } from '../components/page/header-component';
import { SkeletonComponent } from '../components/skeleton-component';
import { AnnouncementService } from '../core/announcements/announcement-service';
import type { PermissionKey } from '../core/app-constants';
import { NetworkService } from '../core/connection/network-service';
import { OnlineOfflineService } from '../core/connection/online-offline-service';
import { PermissionService } from '../core/permissions/permission-service';
import { fetchAhead } from '../core/timing/fetch-ahead';
import { FirebaseService } from '../notifications/firebase-service';
import { InventoryNotificationService } from '../notifications/inventory-notification-service';
import { OnboardBannerComponent } from '../payment/onboarding/onboard-banner-component';
import { Analytics } from '../platform/clouds/analytics';
import { Device } from '../platform/device/device';
import { SubscribedApps } from '../state/subscribed-apps';
import { AppDashboardService } from './app-dashboard-service';
import { AmountCollectedComponent } from './cards/amount-collected-component';
import { DashboardCardComponent } from './cards/dashboard-card-component';
import { InventoryValueComponent } from './cards/inventory-value-component';
import { LatestSalesComponent } from './cards/latest-sales-component';
import { RegisterReportsComponent } from './cards/register-reports-component';
import { ChartsComponent } from './charts/charts-component';
import { graphs } from './charts/graphs';
import { DashboardFilterService } from './dashboard-filter-service';
import { loadFigures } from './figures';
import { DashboardFilterComponent } from './filter/dashboard-filter-component';
import { KeyFiguresComponent } from './key-figures/key-figures-component';
import { periodFlags } from './key-figures/period-flags';

const loadBell = fetchAhead(() => import('../notifications/notifications-component'));

/** The dashboard with the merchant's sales and other figures. Each card on this page loads its own figures. */
@Component({
  selector: 'app-dashboard',
  templateUrl: './app-dashboard-page.html',
  styleUrl: './app-dashboard-page.css',
  providers: [DashboardFilterService],
  imports: [
    AmountCollectedComponent,
    ChartsComponent,
    DashboardCardComponent,
    DashboardFilterComponent,
    HeaderActionComponent,
    HeaderComponent,
    InventoryValueComponent,
    IonContent,
    KeyFiguresComponent,
    LatestSalesComponent,
    OfflineModeComponent,
    OnboardBannerComponent,
    RegisterReportsComponent,
    SkeletonComponent,
    TranslatePipe,
  ],
})
export class AppDashboardPage {
  private readonly dashboard = inject(AppDashboardService);
  private readonly filter = inject(DashboardFilterService);
  private readonly announcements = inject(AnnouncementService);
  private readonly permissions = inject(PermissionService);
  private readonly connection = inject(OnlineOfflineService);
  private readonly overlays = inject(OverlayService);
  private readonly notifications = inject(InventoryNotificationService);
  private readonly cloud = inject(FirebaseService);
  private readonly analytics = inject(Analytics);

  protected readonly icons = { bell: notificationsOutline, charts: cashOutline };
  protected readonly hasCharts = graphs.some(({ permission }) => this.may(permission));
  private readonly apps = inject(SubscribedApps);
  protected readonly isExpenseInstalled = computed(() => this.apps.isExpenseInstalled());
  protected readonly hasNewNotification = toSignal(
    this.notifications.getNewNotificationsCount().pipe(map((count) => count > 0)),
    { requireSync: true },
  );

  protected readonly summary = loadFigures(this.filter.query, ({ from, to, branches }) =>
    this.dashboard.getDashboardSales(branches, from, to, periodFlags({ from, to })),
  );
  private readonly isLoaded = computed(() => this.summary.value() !== undefined);

  constructor() {
    merge(
      this.connection.connectionChanged.pipe(skip(1), filter(Boolean)),
      // Refresh the figures when the app returns to the foreground (`checkState`) and at midnight (`timer`). Otherwise,
      // a tablet that stays on would still show yesterday's figures in the morning.
      inject(NetworkService).checkState().pipe(filter(Boolean)),
      defer(() => timer(startOfDay(new Date(), DAY_MS))).pipe(repeat()),
      // Angular skips the navigation when the user taps "Dashboard" in the menu while the dashboard is already open.
      // Refresh the figures in this case, too.
      inject(Router).events.pipe(filter((event) => event instanceof NavigationSkipped)),
    )
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.filter.refresh());
    effect(() => {
      if (this.isLoaded()) untracked(() => this.announcements.mayShow.next(true));
    });
    if (!inject(Device).isDesktop && this.connection.isOnline) this.measure();
  }

  /**
   * Refreshes the figures. Ionic calls this method when the dashboard opens, and when the user comes back from another
   * page.
   */
  ionViewWillEnter(): void {
    this.filter.refresh();
  }

  protected may(permission: PermissionKey): boolean {
    return this.permissions.has(permission);
  }

  async showNotification(): Promise<void> {
    const { NotificationsComponent } = await loadBell();
    this.markAsRead();
    await this.overlays.openSheet(NotificationsComponent);
    // More notifications may have arrived while the list of notifications was open. The user has seen them, too, so
    // mark them as read.
    this.markAsRead();
  }

  private markAsRead(): void {
    this.notifications.setNewNotificationsCount(0);
    void this.cloud.updateNotificationRead();
  }

  /** Reports to the analytics service how long the figures take to load and how long the dashboard stays open. */
  private measure(): void {
    const report = this.analytics.startTrace('Dashboard_Report_Trace');
    const loaded = effect(() => {
      if (!this.isLoaded()) return;
      report.stop();
      loaded.destroy();
    });
    const lifetime = this.analytics.startTrace('Dashboard_lifetime');
    inject(DestroyRef).onDestroy(() => lifetime.stop());
  }
}
