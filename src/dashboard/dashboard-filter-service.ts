import { computed, debounced, inject, Injectable, signal } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { Store } from '@ngxs/store';
import { AppName } from '../core/app-constants';
import { MerchantLocations } from '../core/session/merchant-locations';
import { userOf } from '../core/session/user-resolver';
import type { StockLocation } from '../core/settings/setting-service';
import { SharedState } from '../state/shared-state';
import { SubscribedApps } from '../state/subscribed-apps';
import { rangeAt, thisMonth } from '../components/date-range/period';

/** A stock location, or an online shop that sells beside them. */
export interface DashboardBranchOption {
  /** of a shop, its name in lower case */
  readonly id: string;
  /** of a shop, a translation key */
  readonly name: string;
  readonly isShop: boolean;
  readonly isSelected: boolean;
}

const shops: readonly string[] = [AppName.SALLA, AppName.ZID, AppName.WOO_COMMERCE];
const TICKING_PAUSE_MS = 500;

/** Which branches and days the figures of one dashboard page are about. The page provides it. */
@Injectable()
export class DashboardFilterService {
  private readonly merchantLocations = inject(MerchantLocations);
  private readonly subscribedApps = inject(SubscribedApps);
  private readonly apps = inject(Store).selectSignal(SharedState.getSubscribedApps);

  /** None while nobody has told them. */
  readonly locations = signal<readonly StockLocation[]>(userOf(inject(ActivatedRoute))?.locations ?? []);
  readonly period = signal(thisMonth());
  /** Whoever shows figures loads them again when this changes. */
  readonly askedAt = signal(new Date());
  readonly dateRange = computed(() => rangeAt(this.period(), this.askedAt()), {
    equal: (a, b) => a.from.getTime() === b.from.getTime() && a.to.getTime() === b.to.getTime(),
  });

  private readonly unticked = signal<ReadonlySet<string>>(new Set());
  readonly branches = computed((): readonly DashboardBranchOption[] => {
    const unticked = this.unticked();
    return [
      ...this.locations().map(({ id, name }) => ({ id: String(id), name, isShop: false })),
      ...this.apps()
        .map(({ name }) => name.toLowerCase())
        .filter((name) => shops.includes(name))
        .map((id) => ({ id, name: branchName(id), isShop: true })),
    ].map((branch) => ({ ...branch, isSelected: !unticked.has(branch.id) }));
  });
  /** None ticked means all. */
  readonly chosen = computed(() => {
    const selected = this.branches().filter(({ isSelected }) => isSelected);
    return selected.length > 0 ? selected : this.branches();
  });

  /** Ticks come in bursts; only the last one is asked about. */
  private readonly settled = debounced(
    // Where the locations are unknown, the shops alone would pass for the whole trade.
    () => (this.locations().length > 0 ? this.chosen().map(({ id }) => id) : []).join(','),
    TICKING_PAUSE_MS,
  );
  /** ids joined by ",", empty for all */
  readonly branchIds = computed(() => this.settled.value());
  /** the same without online shops */
  readonly locationIds = computed(() =>
    this.branchIds()
      .split(',')
      .filter((id) => !shops.includes(id))
      .join(','),
  );

  /** What period and branches ask for; a new object only when that has changed. */
  readonly query = computed(() => ({ ...this.dateRange(), branches: this.branchIds() }));

  tick(ids: readonly string[], isSelected: boolean): void {
    this.unticked.update((before) => {
      const unticked = new Set(before);
      for (const id of ids) {
        if (isSelected) unticked.delete(id);
        else unticked.add(id);
      }
      return unticked;
    });
  }

  refresh(): void {
    this.askedAt.set(new Date());
    void this.subscribedApps.loadMissing();
    if (this.locations().length === 0) {
      void this.merchantLocations.find().then((found) => this.locations.set(found));
    }
  }
}

/** Reports name online shops by their id; what they are called is a translation key. */
export function branchName(name: string): string {
  return shops.includes(name) ? name.charAt(0).toUpperCase() + name.slice(1) : name;
}
