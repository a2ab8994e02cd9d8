import { computed, DestroyRef, inject, Service, signal } from '@angular/core';
import { Store } from '@ngxs/store';
import { firstValueFrom } from 'rxjs';
import { ApiFamily } from '../../../core/session/api-family';
import { SessionEvents } from '../../../core/session/session-events';
import { LocalKey } from '../../../core/storage/storage-keys';
import { StorageService } from '../../../core/storage/storage-service';
import { CategoryStoreService } from '../../../offline/catalogue/category-store-service';
import type { CategoryRecord } from '../../../products/category-model';
import { MerchantCategories } from '../../../products/merchant-categories';
import { SharedState } from '../../../state/shared-state';
import { isSameRecord } from '../is-same-record';
import type { CartRules } from '../sale-cart';

/**
 * How long the cart waits for the merchant's categories from the back end before it adds the first product. The cart
 * needs the categories to find promotions. It only waits if the device has no copy of them yet.
 */
const FIRST_CATEGORIES_LIMIT_MS = 1_000;

/** Provides the merchant's settings that the calculation of a cart depends on. */
@Service()
export class CartRulesService {
  private readonly store = inject(Store);
  private readonly storage = inject(StorageService);
  private readonly apiFamily = inject(ApiFamily);
  private readonly merchantCategories = inject(MerchantCategories);
  private readonly categoryStore = inject(CategoryStoreService);
  private readonly destroyRef = inject(DestroyRef);

  private readonly storedPrices = this.store.selectSignal(SharedState.getUserPriceConfig);
  /**
   * Whether prices include tax. Every product search loads this setting again as a new object. `isSameRecord` compares
   * the content of the objects, so the cart is only calculated again if the setting has really changed.
   */
  readonly priceConfiguration = computed(() => this.storedPrices(), { equal: isSameRecord });
  private readonly taxConfiguration = this.store.selectSignal(SharedState.getUserTaxation);
  private readonly taxes = this.store.selectSignal(SharedState.getTaxes);
  private readonly posSettings = this.store.selectSignal(SharedState.getPosSettings);
  private readonly weighted = this.store.selectSignal(SharedState.getWeightedConfiguration);
  private readonly categories = signal<readonly CategoryRecord[]>([]);
  private loading: Promise<void> | undefined;

  /** All settings in one object, so that the cart can notice a change to any of them. */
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

  /**
   * Returns the settings that are needed to calculate a cart. Reads them from the device, so that the cashier doesn't
   * wait for the network. There is one exception: if the device has no copy of the merchant's categories yet, the first
   * call waits for them, but no longer than a second.
   */
  async get(): Promise<CartRules> {
    await (this.loading ??= this.loadCategories());
    return {
      ...this.settings(),
      isPosReborn: this.apiFamily.isNewer,
      register: { stockLocationId: Number(this.storage.getItem(LocalKey.locationId)) },
    };
  }

  private async loadCategories(): Promise<void> {
    const stored = await this.categoryStore.getMerchantCategories().catch(() => []);
    if (this.destroyRef.destroyed) return;
    this.categories.set(stored);
    // A sign-out cancels the request. `defaultValue` prevents the error that `firstValueFrom` would throw in this case.
    const served = firstValueFrom(this.merchantCategories.get(), { defaultValue: [] }).then(
      (categories) => this.categories.set(categories),
      (error: unknown) =>
        console.warn('The categories could not be loaded. The app uses the copy on the device.', error),
    );
    if (stored.length > 0) return;
    await Promise.race([served, new Promise((resolve) => setTimeout(resolve, FIRST_CATEGORIES_LIMIT_MS))]);
  }
}
