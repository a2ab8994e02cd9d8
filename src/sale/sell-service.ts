import { inject, Service } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { copyRecord } from '../calc/pos-core/copy-record';
import { ProductType } from '../core/app-enums';
import type { PosSetting } from '../core/settings/pos-settings-service';
import type { PriceConfiguration, Tax, TaxConfiguration } from '../core/settings/tax-service';
import { ShopSettings } from '../state/shop-settings';
import { LocalKey } from '../core/storage/storage-keys';
import { StorageService } from '../core/storage/storage-service';
import { injectText } from '../core/text/inject-text';
import { CustomerCacheService } from '../offline/customers/customer-cache-service';
import { DashboardService } from './look-ups/dashboard-service';
import { ProductVariantStoreService } from '../offline/catalogue/variants/product-variant-store-service';
import { VariantCacheService } from '../offline/catalogue/variants/variant-cache-service';
import type { CompositePart, ProductVariant } from '../products/variant-types';
import type { PrintTemplate } from '../core/settings/print-template';
import type { Register } from '../registers/register-types';
import { StartedAdds } from './cart/adding/started-adds';
import type { CartLine } from './cart/cart-line';
import { isProductSupported } from './cart/checks/sale-checks';
import { CartQuestions } from './cart/cart-questions';
import { SaleCartService } from './cart/sale-cart-service';
import { parseWeighedBarcode } from './parse-weighed-barcode';
import type { SellingPoint } from '../products/stock/stock-availability';

/** A product or a variant on its way into the cart. */
interface AddedRecord {
  readonly name: string;
  readonly trackType?: string | null;
  readonly ProductVariants?: readonly { readonly trackType?: string | null }[];
}

/**
 * The names under which the screens know what many of them ask for about a sale. Settings, questions and look-ups are
 * the work of the services behind it; whoever needs only one of them asks that one.
 */
@Service()
export class SellService {
  private readonly storage = inject(StorageService);
  private readonly text = injectText();
  private readonly dashboard = inject(DashboardService);
  private readonly variantStore = inject(ProductVariantStoreService);
  private readonly variantCache = inject(VariantCacheService);
  private readonly customerCache = inject(CustomerCacheService);
  private readonly cart = inject(SaleCartService);
  private readonly started = inject(StartedAdds);
  private readonly questions = inject(CartQuestions);
  private readonly settings = inject(ShopSettings);

  /** The price list that the cart sells at. */
  readonly sellTypeChange = this.cart.priceMode;
  readonly isCartEmpty = this.cart.isEmpty;

  /** Where the device's register sells. */
  get sellingPoint(): SellingPoint {
    return { stockLocationId: Number(this.storage.getItem(LocalKey.locationId)) };
  }

  setUserPriceConfig(fromStore: boolean): Promise<PriceConfiguration> {
    return this.settings.get('priceConfiguration', fromStore);
  }

  setTaxData(fromStore: boolean): Promise<readonly Tax[]> {
    return this.settings.get('Taxes', fromStore);
  }

  setRegisterById(fromStore: boolean): Promise<Partial<Register>> {
    return this.settings.register(fromStore);
  }

  setTaxationData(fromStore: boolean): Promise<TaxConfiguration> {
    return this.settings.get('taxConfiguration', fromStore);
  }

  setPosSettings(): Promise<readonly PosSetting[]> {
    return this.settings.get('posSettings');
  }

  setTemplateSettings(): Promise<readonly PrintTemplate[]> {
    return this.settings.get('templateSettings');
  }

  /** Loads what selling by weight needs, without being waited for. */
  setRequiredPaymentState(): void {
    void this.settings.get('weightedConfiguration');
  }

  /** Names a product that can't be added without a network, with the reason; true stops the add. */
  prioritizedValidators(added: AddedRecord, isOffline: boolean, isOfflineMode: boolean): Promise<boolean> {
    const isTracked = Boolean(added.trackType ?? added.ProductVariants?.[0]?.trackType);
    const isRefused = isOffline && (!isOfflineMode || isTracked);
    if (isRefused) {
      const reason = this.text(isOfflineMode ? 'not_supported_offline' : 'needs the internet');
      this.started.miss({ name: added.name, reason });
    }
    return Promise.resolve(isRefused);
  }

  /** Whether a variant can go from a search or scan into the cart; `isLocal` asks no back end. */
  async isScanSpportedProduct(variant: ProductVariant, isLocal = false): Promise<boolean> {
    if (!variant.Product) return true;
    return variant.Product.type === ProductType.COMPOSITE
      ? this.isScanContainsSupport(variant, isLocal)
      : isProductSupported({ variant });
  }

  async isScanContainsSupport(variant: ProductVariant, isLocal = false): Promise<boolean> {
    const product = isLocal
      ? variant.Product
      : await firstValueFrom(this.dashboard.getProductById(variant.productId));
    return this.isContainsSupported(product?.VariantToComposites);
  }

  /** Nobody could say which serial number or batch of a component is sold. */
  isContainsSupported(components: readonly CompositePart[] = []): boolean {
    return components.every(({ ProductVariant: component }) => !component?.trackType);
  }

  /** The components with their variants as the device holds them. */
  mapProductVariantInComposite(components: readonly CompositePart[]): Promise<CompositePart[]> {
    return Promise.all(
      components.map(async (component) => {
        const ProductVariant = await this.variantStore.findById(component.productVariantId);
        if (!ProductVariant) throw new Error(`Variant ${component.productVariantId} is not on this device.`);
        return { ...copyRecord(component), ProductVariant };
      }),
    );
  }

  /** Looks a scanned code up on the device. */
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

  /** Takes a line over from the line editor, which may have marked it for deletion. */
  updateProduct({ isDelete, ...line }: CartLine & { readonly isDelete?: boolean }): Promise<boolean> {
    return isDelete ? this.cart.remove(line) : this.cart.update(line);
  }

  productDeleteFromCart(line: CartLine, deleted?: () => void): Promise<void> {
    return this.questions.deleteLine(line, deleted);
  }

  clearCart(): Promise<void> {
    return this.questions.clear();
  }

  /** Brings the device's products and customers up to date in the background. */
  syncOfflineData(): void {
    this.variantCache.loadProductVariants();
    this.customerCache.fetchCustomersOnInterval();
  }
}
