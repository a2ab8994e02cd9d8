import { inject, Service } from '@angular/core';
import type { PriceConfiguration, Tax } from '../core/settings/tax-service';
import { LocalKey } from '../core/storage/storage-keys';
import { StorageService } from '../core/storage/storage-service';
import { injectText } from '../core/text/inject-text';
import { CustomerCacheService } from '../offline/customers/customer-cache-service';
import { VariantCacheService } from '../offline/catalogue/variants/variant-cache-service';
import type { ProductVariant } from '../products/variant-types';
import type { Register } from '../registers/register-types';
import { PendingProducts } from './cart/adding/pending-products';
import { parseWeighedBarcode } from './parse-weighed-barcode';
import { SpareSaleNames } from './spare/spare-sale-names';
import type { SellingPoint } from '../products/stock/stock-availability';

/** A product or variant that is being added to the cart. */
interface AddedRecord {
  readonly name: string;
  readonly trackType?: string | null;
  readonly ProductVariants?: readonly { readonly trackType?: string | null }[];
}

/**
 * Gives pages a single service for the sale functions that many of them need. Other services do the actual work; a page
 * that needs only one of them uses that service directly.
 */
@Service()
export class SellService extends SpareSaleNames {
  private readonly storage = inject(StorageService);
  private readonly text = injectText();
  private readonly variantCache = inject(VariantCacheService);
  private readonly customerCache = inject(CustomerCacheService);
  private readonly pendingProducts = inject(PendingProducts);

  /** The location where the device's register sells. */
  get sellingPoint(): SellingPoint {
    return { stockLocationId: Number(this.storage.getItem(LocalKey.locationId)) };
  }

  setTaxData(fromStore: boolean): Promise<readonly Tax[]> {
    return this.settings.get('Taxes', fromStore);
  }

  setRegisterById(fromStore: boolean): Promise<Partial<Register>> {
    return this.settings.register(fromStore);
  }

  /**
   * Checks whether a product can be added at the moment. If it needs a network and there is none, lists the product as
   * missed with the reason and returns `true`.
   */
  prioritizedValidators(added: AddedRecord, isOffline: boolean, isOfflineMode: boolean): Promise<boolean> {
    const isTracked = Boolean(added.trackType ?? added.ProductVariants?.[0]?.trackType);
    const isRefused = isOffline && (!isOfflineMode || isTracked);
    if (isRefused) {
      const reason = this.text(isOfflineMode ? 'not_supported_offline' : 'needs the internet');
      this.pendingProducts.reportMissed({ name: added.name, reason });
    }
    return Promise.resolve(isRefused);
  }

  /** Looks up a scanned code on the device. */
  async fetchSearchedVariant(
    locationId: number,
    code: string,
    priceConfiguration: PriceConfiguration,
  ): Promise<ProductVariant[] | undefined> {
    const scale = await this.settings.get('weightedConfiguration', true);
    const taxes = await this.setTaxData(true);
    const codes = [code, parseWeighedBarcode(scale, code)];
    return this.variantCache.findByCode(locationId, codes, priceConfiguration, taxes);
  }

  /** Starts updating the products and customers on the device in the background. */
  syncOfflineData(): void {
    this.variantCache.loadProductVariants();
    this.customerCache.fetchCustomersOnInterval();
  }
}
