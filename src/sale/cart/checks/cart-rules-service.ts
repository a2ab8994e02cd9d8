import { computed, inject, Service, signal } from '@angular/core';
import { Store } from '@ngxs/store';
import { firstValueFrom } from 'rxjs';
import { CommonService } from '../../../core/common-service';
import { SessionEvents } from '../../../core/session/session-events';
import { SharedState } from '../../../state/shared-state';
import { LocalKey } from '../../../core/storage/storage-keys';
import { StorageService } from '../../../core/storage/storage-service';
import { CategoryStoreService } from '../../../offline/catalogue/category-store-service';
import type { CategoryRecord } from '../../../products/category-model';
import { MerchantCategories } from '../../../products/merchant-categories';
import type { CartRules } from '../sale-cart';

/** A new device has no copy of the categories yet; its first product doesn't wait longer for them. */
const FIRST_CATEGORIES_LIMIT_MS = 1_000;

/** The merchant's settings as far as a cart is computed by them. */
@Service()
export class CartRulesService {
  private readonly store = inject(Store);
  private readonly storage = inject(StorageService);
  private readonly common = inject(CommonService);
  private readonly merchantCategories = inject(MerchantCategories);
  private readonly categoryStore = inject(CategoryStoreService);

  private readonly priceConfiguration = this.store.selectSignal(SharedState.getUserPriceConfig);
  private readonly taxConfiguration = this.store.selectSignal(SharedState.getUserTaxation);
  private readonly taxes = this.store.selectSignal(SharedState.getTaxes);
  private readonly posSettings = this.store.selectSignal(SharedState.getPosSettings);
  private readonly weighted = this.store.selectSignal(SharedState.getWeightedConfiguration);
  private readonly categories = signal<readonly CategoryRecord[]>([]);
  private loading: Promise<void> | undefined;

  /** Changes when the merchant’s settings do. */
  readonly settings = computed(() => ({
    priceConfiguration: this.priceConfiguration(),
    taxConfiguration: this.taxConfiguration(),
    taxes: this.taxes(),
    posSettings: this.posSettings(),
    categories: this.categories(),
    weightUnit: this.weighted().unit ?? '',
  }));

  constructor() {
    inject(SessionEvents).signedOut.subscribe(() => {
      this.loading = undefined;
      this.categories.set([]);
    });
  }

  /** The rules of this moment. A cashier never waits for the network: the device has a copy of everything. */
  async get(): Promise<CartRules> {
    await (this.loading ??= this.loadCategories());
    return {
      ...this.settings(),
      isPosReborn: this.common.checkIsPosReborn() ?? false,
      register: { stockLocationId: Number(this.storage.getItem(LocalKey.locationId)) },
    };
  }

  private async loadCategories(): Promise<void> {
    const stored = await this.categoryStore.getMerchantCategories().catch(() => []);
    this.categories.set(stored);
    // A sign-out ends the request without categories.
    const served = firstValueFrom(this.merchantCategories.get(), { defaultValue: [] }).then(
      (categories) => this.categories.set(categories),
      (error: unknown) => console.warn('The categories on this device stay in use.', error),
    );
    if (stored.length > 0) return;
    await Promise.race([served, new Promise((resolve) => setTimeout(resolve, FIRST_CATEGORIES_LIMIT_MS))]);
  }
}
