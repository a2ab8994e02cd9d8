import { computed, debounced, inject, Injectable, signal } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { Store } from '@ngxs/store';
import { rangeAt, thisMonth } from '../components/date-range/period';
import { AppName } from '../core/app-constants';
import { MerchantLocations } from '../core/session/merchant-locations';
import { userOf } from '../core/session/user-resolver';
import type { StockLocation } from '../core/settings/setting-service';
import { SharedState } from '../state/shared-state';
import { SubscribedApps } from '../state/subscribed-apps';

/** A branch that the user can choose on the dashboard: a stock location or an online shop. */
export interface DashboardBranchOption {
  /** The ID of the stock location, or the name of the online shop in lower case. */
  readonly id: string;
  /** The name of the stock location. For an online shop, this is a translation key. */
  readonly name: string;
  readonly isShop: boolean;
  readonly isSelected: boolean;
}

const shops: readonly string[] = [AppName.SALLA, AppName.ZID, AppName.WOO_COMMERCE];
const TICKING_PAUSE_MS = 500;

/** Holds the branches and dates that the user has chosen on the dashboard. */
@Injectable()
export class DashboardFilterService {
  private readonly merchantLocations = inject(MerchantLocations);
  private readonly subscribedApps = inject(SubscribedApps);
  private readonly apps = inject(Store).selectSignal(SharedState.getSubscribedApps);

  /** The merchant's stock locations. Empty until they have been loaded. */
  readonly locations = signal<readonly StockLocation[]>(userOf(inject(ActivatedRoute))?.locations ?? []);
  readonly period = signal(thisMonth());
  /** The time at which the dashboard was last refreshed. Whenever this time changes, the figures are loaded again. */
  readonly refreshedAt = signal(new Date());
  readonly dateRange = computed(() => rangeAt(this.period(), this.refreshedAt()), {
    equal: (a, b) => a.from.getTime() === b.from.getTime() && a.to.getTime() === b.to.getTime(),
  });

  private readonly deselected = signal<ReadonlySet<string>>(new Set());
  readonly branches = computed((): readonly DashboardBranchOption[] => {
    const deselected = this.deselected();
    return [
      ...this.locations().map(({ id, name }) => ({ id: String(id), name, isShop: false })),
      ...this.apps()
        .map(({ name }) => name.toLowerCase())
        .filter((name) => shops.includes(name))
        .map((id) => ({ id, name: branchName(id), isShop: true })),
    ].map((branch) => ({ ...branch, isSelected: !deselected.has(branch.id) }));
  });
  /** The branches that are ticked, or all branches if none is ticked. */
  readonly chosen = computed(() => {
    const selected = this.branches().filter(({ isSelected }) => isSelected);
    return selected.length > 0 ? selected : this.branches();
  });

  /**
   * The IDs of the chosen branches, separated by commas. Users often tick several branches quickly, one after the
   * other. So that the figures are loaded only once, this value changes only after a short pause.
   */
  private readonly debouncedIds = debounced(
    // Send no IDs until the stock locations have loaded, so that the back end returns the figures of all branches.
    // Until then, only the online shops are known, and their figures alone would be too low.
    () => (this.locations().length > 0 ? this.chosen().map(({ id }) => id) : []).join(','),
    TICKING_PAUSE_MS,
  );
  /** The IDs of the chosen branches, separated by commas. An empty string means all branches. */
  readonly branchIds = computed(() => this.debouncedIds.value());
  /** The IDs of the chosen stock locations, separated by commas. Online shops are left out. */
  readonly locationIds = computed(() =>
    this.branchIds()
      .split(',')
      .filter((id) => !shops.includes(id))
      .join(','),
  );

  /**
   * The chosen dates and branches. This stays the same object until the dates or branches change, because the figures
   * are loaded again for each new object.
   */
  readonly query = computed(() => ({ ...this.dateRange(), branches: this.branchIds() }));

  tick(ids: readonly string[], isSelected: boolean): void {
    this.deselected.update((before) => {
      const deselected = new Set(before);
      for (const id of ids) {
        if (isSelected) deselected.delete(id);
        else deselected.add(id);
      }
      return deselected;
    });
  }

  refresh(): void {
    this.refreshedAt.set(new Date());
    void this.subscribedApps.loadMissing();
    if (this.locations().length === 0) {
      void this.merchantLocations.find().then((found) => this.locations.set(found));
    }
  }
}

/**
 * Capitalizes the name of an online shop, so that the page finds its translation. The back end sends these names in
 * lower case, but their translation keys begin with a capital letter. The names of stock locations are returned
 * unchanged.
 */
export function branchName(name: string): string {
  return shops.includes(name) ? name.charAt(0).toUpperCase() + name.slice(1) : name;
}
