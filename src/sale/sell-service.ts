import { inject, Service } from '@angular/core';
import { Store } from '@ngxs/store';
import { firstValueFrom } from 'rxjs';
import { copyRecord } from '../calc/pos-core/copy-record';
import { AlertService } from '../core/messages/alert-service';
import { ProductType } from '../core/app-enums';
import { MessageService } from '../core/messages/message-service';
import { parseJson } from '../core/storage/parse-json';
import type { PosSetting } from '../core/settings/pos-settings-service';
import type { PriceConfiguration, Tax, TaxConfiguration } from '../core/settings/tax-service';
import { SharedState } from '../state/shared-state';
import {
  SetPosSettings,
  SetRegisterSettings,
  SetTaxes,
  SetTemplateSettings,
  SetUserPriceConfig,
  SetUserTaxation,
  SetWeightedConfiguration,
} from '../state/shared-state-actions';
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
import type { CartLine } from './cart/cart-line';
import { isProductSupported } from './cart/checks/sale-checks';
import { SaleCartService } from './cart/sale-cart-service';
import { parseWeighedBarcode } from './parse-weighed-barcode';
import type { SellingPoint } from '../products/stock/stock-availability';

/** A product or a variant on its way into the cart. */
interface AddedRecord {
  readonly name: string;
  readonly trackType?: string | null;
  readonly ProductVariants?: readonly { readonly trackType?: string | null }[];
}

/** What the sell screens, their dialogs and the payment page share about a sale. */
@Service()
export class SellService {
  private readonly store = inject(Store);
  private readonly storage = inject(StorageService);
  private readonly messages = inject(MessageService);
  private readonly text = injectText();
  private readonly dashboard = inject(DashboardService);
  private readonly variantStore = inject(ProductVariantStoreService);
  private readonly variantCache = inject(VariantCacheService);
  private readonly customerCache = inject(CustomerCacheService);
  private readonly alerts = inject(AlertService);
  private readonly cart = inject(SaleCartService);

  /** The price list that the cart sells at. */
  readonly sellTypeChange = this.cart.priceMode;
  readonly isCartEmpty = this.cart.isEmpty;

  /** Where the device's register sells. */
  get sellingPoint(): SellingPoint {
    return { stockLocationId: Number(this.storage.getItem(LocalKey.locationId)) };
  }

  /*
   * The merchant's settings, loaded anew or, offline, as the shared state still holds them. A load that
   * fails gives what was known before.
   */

  async setUserPriceConfig(fromStore: boolean): Promise<PriceConfiguration> {
    if (!fromStore) await this.load(new SetUserPriceConfig());
    return this.store.selectSnapshot(SharedState.getUserPriceConfig);
  }

  /**
   * Whether totals can be right: after a sign-in the device hasn't heard yet whether prices include their tax. Asks
   * for the next time.
   */
  async arePricesKnown(): Promise<boolean> {
    const isKnown = Object.keys(await this.setUserPriceConfig(true)).length > 0;
    if (!isKnown) await this.setUserPriceConfig(false);
    return isKnown;
  }

  async setTaxData(fromStore: boolean): Promise<readonly Tax[]> {
    if (!fromStore) await this.load(new SetTaxes());
    return this.store.selectSnapshot(SharedState.getTaxes);
  }

  async setRegisterById(fromStore: boolean): Promise<Partial<Register>> {
    const registerId = parseJson<number>(this.storage.getItem(LocalKey.registerId));
    if (!fromStore && registerId !== null) await this.load(new SetRegisterSettings(registerId));
    const register = this.store.selectSnapshot(SharedState.getRegisterDetails);
    // A failed load leaves what was there: perhaps the register before this one.
    return register.id === registerId ? register : {};
  }

  async setTaxationData(fromStore: boolean): Promise<TaxConfiguration> {
    if (!fromStore) await this.load(new SetUserTaxation());
    return this.store.selectSnapshot(SharedState.getUserTaxation);
  }

  async setPosSettings(): Promise<readonly PosSetting[]> {
    await this.load(new SetPosSettings());
    return this.store.selectSnapshot(SharedState.getPosSettings);
  }

  async setTemplateSettings(): Promise<readonly PrintTemplate[]> {
    await this.load(new SetTemplateSettings());
    return this.store.selectSnapshot(SharedState.getTemplateSettings);
  }

  /** Loads what selling by weight needs, without being waited for. */
  setRequiredPaymentState(): void {
    this.store.dispatch(new SetWeightedConfiguration());
  }

  /** Says why a product can't be added without a network; true stops the add. */
  async prioritizedValidators(
    added: AddedRecord,
    isOffline: boolean,
    isOfflineMode: boolean,
  ): Promise<boolean> {
    if (!isOffline) return false;
    if (!isOfflineMode) {
      await this.messages.offline();
      return true;
    }
    if (!added.trackType && !added.ProductVariants?.[0]?.trackType) return false;
    await this.messages.error(`${added.name} ${this.text('not_supported_offline')}`);
    return true;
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

  /**
   * Looks a scanned code up on the device: the variant with this barcode or SKU, or with the item code in
   * a scale’s barcode, and no other. Undefined when the device can’t be searched.
   */
  async fetchSearchedVariant(
    locationId: number,
    code: string,
    priceConfiguration: PriceConfiguration,
  ): Promise<ProductVariant[] | undefined> {
    const scale = this.store.selectSnapshot(SharedState.getWeightedConfiguration);
    try {
      const variant =
        (await this.variantStore.findBySkuOrBarcode(code)) ??
        (await this.variantStore.findBySkuOrBarcode(parseWeighedBarcode(scale, code)));
      if (!variant) return [];
      const taxes = await this.setTaxData(true);
      return await this.variantCache.searchVariants(locationId, '', [variant.sku], priceConfiguration, taxes);
    } catch (error) {
      console.error('The scanned code can’t be looked up.', error);
      return undefined;
    }
  }

  /** Takes a line over from the line editor, which may have marked it for deletion. */
  updateProduct({ isDelete, ...line }: CartLine & { readonly isDelete?: boolean }): Promise<boolean> {
    return isDelete ? this.cart.remove(line) : this.cart.update(line);
  }

  /** Asks before a line goes. `deleted` is called when it does. */
  async productDeleteFromCart(line: CartLine, deleted = () => void this.cart.remove(line)): Promise<void> {
    await this.alerts.showAlert({
      header: this.text('Delete Product'),
      message: this.text('Are you sure you want to delete this product?'),
      buttons: [
        { text: this.text('Cancel'), role: 'cancel', cssClass: 'secondary', id: 'cancel-button' },
        { text: this.text('Delete'), id: 'delete-button', handler: deleted },
      ],
    });
  }

  /** Asks before the whole cart goes. Customer and salesman stay. */
  async clearCart(): Promise<void> {
    await this.alerts.showAlert({
      header: this.text('Clear Cart'),
      message: this.text('Are you sure you want to clear the cart?'),
      cssClass: 'velmo-alert-type-1',
      closeIcon: 'close-outline',
      buttons: [
        { text: this.text('Cancel'), role: 'cancel', cssClass: 'secondary', id: 'cancel-button' },
        {
          text: this.text('Clear Cart'),
          id: 'clear-button',
          cssClass: 'clearCartBtn',
          handler: () => {
            if (this.cart.clear()) void this.messages.normal(this.text('Cart Cleared Successfully'));
          },
        },
      ],
    });
  }

  /** Brings the device's products and customers up to date in the background. */
  syncOfflineData(): void {
    this.variantCache.loadProductVariants();
    this.customerCache.fetchCustomersOnInterval();
  }

  private async load(action: object): Promise<void> {
    await firstValueFrom(this.store.dispatch(action), { defaultValue: undefined });
  }
}
