import { inject, Service } from '@angular/core';
import { TrackType } from '../core/app-constants';
import { LayoutType, ProductType } from '../core/app-enums';
import { CommonService } from '../core/common-service';
import { answerOf } from '../core/http/answer-of';
import { LocalKey } from '../core/storage/storage-keys';
import { StorageService } from '../core/storage/storage-service';
import { injectText } from '../core/text/inject-text';
import { DashboardService } from '../offline/catalogue/state/dashboard-service';
import type {
  CatalogProduct,
  ExtraLocation,
  ProductVariant,
} from '../offline/catalogue/variants/variant-types';
import { OnlineOfflineService } from '../offline/online-offline-service';
import { SaleCartService } from '../sale/cart/sale-cart-service';
import { SaleValidationService } from '../sale/cart/checks/sale-validation-service';
import type { ChosenItem } from '../sale/cart/adding/sell-item';
import { buildPackageLine, mapProductToCartItem } from '../sale/cart/adding/to-sell-item';
import { productAround } from '../sale/product-around';
import { SaleDialogs } from '../sale/sale-dialogs';
import { SellService } from '../sale/sell-service';
import type { SellingPoint } from '../sale/stock/stock-availability';
import { needOf } from './product-need';

/** Takes a product from the tap, the search or the scan that picked it to its line in the cart. */
@Service()
export class AddProductService {
  private readonly cart = inject(SaleCartService);
  private readonly sell = inject(SellService);
  private readonly validation = inject(SaleValidationService);
  private readonly dialogs = inject(SaleDialogs);
  private readonly products = inject(DashboardService);
  private readonly connection = inject(OnlineOfflineService);
  private readonly common = inject(CommonService);
  private readonly text = injectText();
  private readonly storage = inject(StorageService);

  private readonly underWay = new Set<Promise<boolean>>();

  /** Whether it is in the cart now. The quantity counts where no dialog asks for one. */
  add(picked: ProductVariant, quantity = 1): Promise<boolean> {
    return this.track(() => this.addPicked(picked, quantity));
  }

  /** Adds a product of the catalogue. Where it has variants, the cashier chooses first. */
  addProduct(product: CatalogProduct): Promise<boolean> {
    return this.track(async () => {
      const [first] = product.ProductVariants;
      if (product.type !== ProductType.VARIANT && first) {
        return this.addPicked(asFound(first, product, this.sell.sellingPoint), 1);
      }
      if (await this.isRefusedOffline(product)) return false;
      return this.addItems(product, await this.dialogs.chooseVariant(product));
    });
  }

  /** Adds packs of a product. */
  addPacks(product: CatalogProduct): Promise<boolean> {
    return this.track(async () => {
      if (await this.isRefusedOffline(product)) return false;
      if (!this.connection.isOnline) return this.refuseOffline(product);
      const hasVariants = product.type === ProductType.VARIANT;
      const packs = hasVariants
        ? this.dialogs.chooseVariant(product, true)
        : this.dialogs.choosePacks(product);
      return this.addItems(product, await packs);
    });
  }

  /** Settles when every add that was started has ended, its dialogs included. */
  async allEnded(): Promise<void> {
    while (this.underWay.size > 0) await Promise.all(this.underWay);
  }

  private async addPicked(picked: ProductVariant, quantity: number): Promise<boolean> {
    const isOffline = !this.connection.isOnline;
    if (await this.isRefusedOffline(picked)) return false;

    switch (needOf(picked, isOffline)) {
      case 'nothing': {
        // Codes are sold on the list screen only.
        if (this.isOnGrid && !(await this.validation.isSelectedVariantValid(picked))) return false;
        const item = mapProductToCartItem(productAround(picked), picked, this.sell.sellingPoint);
        return this.cart.add({ ...item, quantity });
      }
      case 'extras':
        return this.addAfterChoice(picked, () => this.dialogs.chooseExtras(picked));
      case 'serials':
        return this.addAfterChoice(picked, () => this.dialogs.chooseSerials(picked));
      case 'product':
        return this.addPack(picked);
      case 'network':
        return this.refuseOffline(picked);
    }
  }

  private get isOnGrid(): boolean {
    return this.storage.getItem(LocalKey.layoutType) === LayoutType.CUSTOMIZED;
  }

  private isRefusedOffline(added: ProductVariant | CatalogProduct): Promise<boolean> {
    const { isOnline, isOfflineMode } = this.connection;
    return this.sell.prioritizedValidators(added, !isOnline, isOfflineMode);
  }

  private async refuseOffline({ name }: ProductVariant | CatalogProduct): Promise<false> {
    await this.common.errorMessage(`${name} ${this.text('not_supported_offline')}`);
    return false;
  }

  /** Nobody chooses for a product that is refused in the end. */
  private async addAfterChoice(
    variant: ProductVariant,
    choose: () => Promise<ChosenItem | undefined>,
  ): Promise<boolean> {
    if (!(await this.validation.isSelectedVariantValid(variant))) return false;
    const chosen = await choose();
    return chosen !== undefined && this.addItems(productAround(variant), [chosen]);
  }

  private async addPack(pack: ProductVariant): Promise<boolean> {
    const product = await answerOf(this.products.getProductById(pack.productId));
    const one = buildPackageLine(pack, product);
    const chosen =
      one.variant.trackType === TrackType.SERIAL ? await this.dialogs.chooseSerials(pack, product) : one;
    return chosen !== undefined && this.addItems(product, [chosen]);
  }

  /** In the order of the choice. True when the cart took all of it. */
  private async addItems(product: CatalogProduct, chosen: readonly ChosenItem[]): Promise<boolean> {
    const register = this.sell.sellingPoint;
    const added = await Promise.all(
      chosen.map((item) => this.cart.add(mapProductToCartItem(product, item.variant, register, item))),
    );
    return added.length > 0 && added.every(Boolean);
  }

  private track(add: () => Promise<boolean>): Promise<boolean> {
    const running = add().catch(async (error: unknown) => {
      console.error('A product can’t be added.', error);
      await this.common.failureMessage();
      return false;
    });
    this.underWay.add(running);
    void running.then(() => this.underWay.delete(running));
    return running;
  }
}

/** A product’s variant as a search would find it, with the extras of this location only. */
function asFound(
  variant: ProductVariant,
  product: CatalogProduct,
  { stockLocationId }: SellingPoint,
): ProductVariant {
  const isHere = (extra: ExtraLocation) => extra.stockLocationId === stockLocationId;
  return {
    ...variant,
    Product: product,
    VariantExtraLocations: variant.VariantExtraLocations?.filter(isHere),
  };
}
