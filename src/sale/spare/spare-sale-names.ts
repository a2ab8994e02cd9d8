import { inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { copyRecord } from '../../calc/pos-core/copy-record';
import { ProductType } from '../../core/app-enums';
import type { PosSetting } from '../../core/settings/pos-settings-service';
import type { PrintTemplate } from '../../core/settings/print-template';
import type { PriceConfiguration, TaxConfiguration } from '../../core/settings/tax-service';
import { ProductVariantStoreService } from '../../offline/catalogue/variants/product-variant-store-service';
import type { CompositePart, ProductVariant } from '../../products/variant-types';
import { ShopSettings } from '../../state/shop-settings';
import type { CartLine } from '../cart/cart-line';
import { CartQuestions } from '../cart/cart-questions';
import { isProductSupported } from '../cart/checks/sale-checks';
import { SaleCartService } from '../cart/sale-cart-service';
import { DashboardService } from '../look-ups/dashboard-service';

/** The functions of `SellService` that the app itself doesn't need, but that other code may call. */
export abstract class SpareSaleNames {
  protected readonly settings = inject(ShopSettings);
  private readonly cart = inject(SaleCartService);
  private readonly questions = inject(CartQuestions);
  private readonly dashboard = inject(DashboardService);
  private readonly variantStore = inject(ProductVariantStoreService);

  /** The price mode of the cart: retail or wholesale. */
  readonly sellTypeChange = this.cart.priceMode;
  readonly isCartEmpty = this.cart.isEmpty;

  setUserPriceConfig(fromStore: boolean): Promise<PriceConfiguration> {
    return this.settings.get('priceConfiguration', fromStore);
  }

  setPosSettings(): Promise<readonly PosSetting[]> {
    return this.settings.get('posSettings');
  }

  setTemplateSettings(): Promise<readonly PrintTemplate[]> {
    return this.settings.get('templateSettings');
  }

  setTaxationData(fromStore: boolean): Promise<TaxConfiguration> {
    return this.settings.get('taxConfiguration', fromStore);
  }

  /** Starts loading the settings for products that are sold by weight. The caller doesn't have to wait. */
  setRequiredPaymentState(): void {
    void this.settings.get('weightedConfiguration');
  }

  /** Tells whether a search or a scan can add the variant to the cart. With `isLocal`, the back end isn't asked. */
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

  /** Returns `false` if a component has serial numbers or batches, because the cashier has no way to choose them. */
  isContainsSupported(components: readonly CompositePart[] = []): boolean {
    return components.every(({ ProductVariant: component }) => !component?.trackType);
  }

  /** Returns the components with their variants, which are read from the device. */
  mapProductVariantInComposite(components: readonly CompositePart[]): Promise<CompositePart[]> {
    return Promise.all(
      components.map(async (component) => {
        const ProductVariant = await this.variantStore.findById(component.productVariantId);
        if (!ProductVariant) throw new Error(`Variant ${component.productVariantId} is not on this device.`);
        return { ...copyRecord(component), ProductVariant };
      }),
    );
  }

  /** Saves an edited line. If the line is marked with `isDelete`, removes it from the cart. */
  updateProduct({ isDelete, ...line }: CartLine & { readonly isDelete?: boolean }): Promise<boolean> {
    return isDelete ? this.cart.remove(line) : this.cart.update(line);
  }

  productDeleteFromCart(line: CartLine, deleted?: () => void): Promise<void> {
    return this.questions.deleteLine(line, deleted);
  }

  clearCart(): Promise<void> {
    return this.questions.clear();
  }
}
