import { inject, Service } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { copyRecord } from '../calc/pos-core/copy-record';
import { ProductType } from '../core/app-enums';
import type { PosSetting } from '../core/settings/pos-settings-service';
import type { PrintTemplate } from '../core/settings/print-template';
import type { PriceConfiguration, Tax, TaxConfiguration } from '../core/settings/tax-service';
import { LocalKey } from '../core/storage/storage-keys';
import { StorageService } from '../core/storage/storage-service';
import { injectText } from '../core/text/inject-text';
import { ProductVariantStoreService } from '../offline/catalogue/variants/product-variant-store-service';
import { VariantCacheService } from '../offline/catalogue/variants/variant-cache-service';
import { CustomerCacheService } from '../offline/customers/customer-cache-service';
import type { SellingPoint } from '../products/stock/stock-availability';
import type { CompositePart, ProductVariant } from '../products/variant-types';
import type { Register } from '../registers/register-types';
import { ShopSettings } from '../state/shop-settings';
import { PendingProducts } from './cart/adding/pending-products';
import type { CartLine } from './cart/cart-line';
import { CartQuestions } from './cart/cart-questions';
import { isProductSupported } from './cart/checks/sale-checks';
import { SaleCartService } from './cart/sale-cart-service';
import { DashboardService } from './look-ups/dashboard-service';
import { parseWeighedBarcode } from './parse-weighed-barcode';

/** A product or variant that is being added to the cart. */
interface AddedRecord {
  readonly name: string;
  readonly sku?: string;
  readonly quantity?: number;
  readonly trackType?: string | null;
  readonly ProductVariants?: readonly { readonly trackType?: string | null }[];
}

/**
 * Combines the sale functions that many pages need, so that a page has to inject only this service. Other services do
 * the actual work.
 */
@Service()
export class SellService {
  private readonly settings = inject(ShopSettings);
  private readonly cart = inject(SaleCartService);
  private readonly questions = inject(CartQuestions);
  private readonly dashboard = inject(DashboardService);
  private readonly variantStore = inject(ProductVariantStoreService);
  private readonly storage = inject(StorageService);
  private readonly text = injectText();
  private readonly variantCache = inject(VariantCacheService);
  private readonly customerCache = inject(CustomerCacheService);
  private readonly pendingProducts = inject(PendingProducts);

  /** The stock location that supplies the products sold at this device's register. */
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
   * Returns `true` if the product can't be added because the device is offline. The product then also appears in the
   * list of products that couldn't be added, together with the reason.
   */
  prioritizedValidators(added: AddedRecord, isOffline: boolean, isOfflineMode: boolean): Promise<boolean> {
    const isTracked = Boolean(added.trackType ?? added.ProductVariants?.[0]?.trackType);
    const isRefused = isOffline && (!isOfflineMode || isTracked);
    if (isRefused) {
      const reason = this.text(isOfflineMode ? 'not_supported_offline' : 'needs the internet');
      this.pendingProducts.reportMissed({ ...added, reason });
    }
    return Promise.resolve(isRefused);
  }

  /**
   * Finds the variants with the scanned code in the device's database. The code can also be a barcode that a weighing
   * scale has printed.
   */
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

  /**
   * Updates the products and customers that are stored on this device. The update starts immediately and is repeated
   * every hour.
   */
  syncOfflineData(): void {
    this.variantCache.loadProductVariants();
    this.customerCache.fetchCustomersOnInterval();
  }

  /**
   * The price mode of the cart: retail or wholesale.
   * @deprecated This app doesn't use it. Kept for other apps that share this code.
   */
  readonly sellTypeChange = this.cart.priceMode;
  /** @deprecated This app doesn't use it. Kept for other apps that share this code. */
  readonly isCartEmpty = this.cart.isEmpty;

  /** @deprecated This app doesn't use it. Kept for other apps that share this code. */
  setUserPriceConfig(fromStore: boolean): Promise<PriceConfiguration> {
    return this.settings.get('priceConfiguration', fromStore);
  }

  /** @deprecated This app doesn't use it. Kept for other apps that share this code. */
  setPosSettings(): Promise<readonly PosSetting[]> {
    return this.settings.get('posSettings');
  }

  /** @deprecated This app doesn't use it. Kept for other apps that share this code. */
  setTemplateSettings(): Promise<readonly PrintTemplate[]> {
    return this.settings.get('templateSettings');
  }

  /** @deprecated This app doesn't use it. Kept for other apps that share this code. */
  setTaxationData(fromStore: boolean): Promise<TaxConfiguration> {
    return this.settings.get('taxConfiguration', fromStore);
  }

  /**
   * Loads the barcode format of the shop's weighing scales in the background. Despite its name, the method does nothing
   * else.
   * @deprecated This app doesn't use it. Kept for other apps that share this code and call it before
   * `fetchSearchedVariant`.
   */
  setRequiredPaymentState(): void {
    void this.settings.get('weightedConfiguration');
  }

  /**
   * Whether the app can sell a variant that was searched for or scanned. For example, the app can't sell a composite
   * product if one of its parts has serial numbers or batches. If `isLocal` is `true`, the parts are read from
   * `variant`. Otherwise, the app requests the parts from the back end.
   * @deprecated This app doesn't use it. Kept for other apps that share this code.
   */
  async isScanSpportedProduct(variant: ProductVariant, isLocal = false): Promise<boolean> {
    if (!variant.Product) return true;
    return variant.Product.type === ProductType.COMPOSITE
      ? this.hasSupportedComponents(variant, isLocal)
      : isProductSupported({ variant });
  }

  /** @deprecated This app doesn't use it. Kept for other apps that share this code. */
  isScanContainsSupport(variant: ProductVariant, isLocal = false): Promise<boolean> {
    return this.hasSupportedComponents(variant, isLocal);
  }

  /** @deprecated This app doesn't use it. Kept for other apps that share this code. */
  isContainsSupported(components: readonly CompositePart[] = []): boolean {
    return areSupported(components);
  }

  /**
   * Returns the parts of a composite product, each with its variant from the device's database.
   * @deprecated This app doesn't use it. Kept for other apps that share this code.
   */
  mapProductVariantInComposite(components: readonly CompositePart[]): Promise<CompositePart[]> {
    return Promise.all(
      components.map(async (component) => {
        const [ProductVariant] = await this.variantStore.findByVariantIds([component.productVariantId]);
        if (!ProductVariant)
          throw new Error(`Variant ${component.productVariantId} is not stored on this device.`);
        return { ...copyRecord(component), ProductVariant };
      }),
    );
  }

  /**
   * Saves an edited line. If the line is marked with `isDelete`, removes it from the cart.
   * @deprecated This app doesn't use it. Kept for other apps that share this code.
   */
  updateProduct({ isDelete, ...line }: CartLine & { readonly isDelete?: boolean }): Promise<boolean> {
    return isDelete ? this.cart.remove(line) : this.cart.update(line);
  }

  /** @deprecated This app doesn't use it. Kept for other apps that share this code. */
  productDeleteFromCart(line: CartLine, deleted?: () => void): Promise<void> {
    return this.questions.deleteLine(line, deleted);
  }

  /** @deprecated This app doesn't use it. Kept for other apps that share this code. */
  clearCart(): Promise<void> {
    return this.questions.clear();
  }

  private async hasSupportedComponents(variant: ProductVariant, isLocal: boolean): Promise<boolean> {
    const product = isLocal
      ? variant.Product
      : await firstValueFrom(this.dashboard.getProductById(variant.productId));
    return areSupported(product?.VariantToComposites);
  }
}

/**
 * Returns whether the app can sell a composite product with these parts. The app can't do this if a part has serial
 * numbers or batches, because the cashier has no way to choose them.
 */
function areSupported(components: readonly CompositePart[] = []): boolean {
  return components.every(({ ProductVariant: component }) => !component?.trackType);
}
