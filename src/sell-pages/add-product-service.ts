import { inject, Service } from '@angular/core';
import { TrackType } from '../core/app-constants';
import { LayoutType, ProductType } from '../core/app-enums';
import { OnlineOfflineService } from '../core/connection/online-offline-service';
import { answerOf } from '../core/http/answer-of';
import { LocalKey } from '../core/storage/storage-keys';
import { StorageService } from '../core/storage/storage-service';
import { injectText } from '../core/text/inject-text';
import { TaskQueue } from '../platform/task-queue';
import type { SellingPoint } from '../products/stock/stock-availability';
import { toSingleVariantProduct } from '../products/to-single-variant-product';
import type { CatalogProduct, ExtraLocation, ProductVariant } from '../products/variant-types';
import { type TargetCart, PendingProducts } from '../sale/cart/adding/pending-products';
import type { ChosenItem, SellItem } from '../sale/cart/adding/sell-item';
import { buildPackageLine, mapProductToCartItem } from '../sale/cart/adding/to-sell-item';
import { SaleValidationService } from '../sale/cart/checks/sale-validation-service';
import { SaleCartService } from '../sale/cart/sale-cart-service';
import { DashboardService } from '../sale/look-ups/dashboard-service';
import { PriceSettingMarker } from '../sale/look-ups/price-setting-marker';
import { SellService } from '../sale/sell-service';
import { missingFor } from './product-need';
import { SaleDialogs } from './sale-dialogs';

type Picked = ProductVariant | CatalogProduct;

/**
 * A function that opens a dialog and returns the items that the cashier has chosen. The list is empty if the cashier
 * has chosen nothing.
 */
type Question = () => Promise<readonly SellItem[]>;

type Prepared = readonly SellItem[] | Question;

/** A product on its way into the cart. */
interface Addition {
  readonly picked: Picked;
  readonly quantity: number;
  /** The cart that the product is meant for. */
  readonly saleId: string;
  /** When the cashier picked this product, the latest report of a missed product had this number. */
  readonly lastReport: number;
}

/**
 * Adds a product to the cart when the cashier taps or scans it. If the cashier has to choose something first, such as a
 * serial number, a dialog opens.
 */
@Service()
export class AddProductService {
  private readonly cart = inject(SaleCartService);
  private readonly pendingProducts = inject(PendingProducts);
  private readonly sell = inject(SellService);
  private readonly validation = inject(SaleValidationService);
  private readonly dialogs = inject(SaleDialogs);
  private readonly products = inject(DashboardService);
  private readonly priceMarker = inject(PriceSettingMarker);
  private readonly connection = inject(OnlineOfflineService);
  private readonly text = injectText();
  private readonly storage = inject(StorageService);

  /**
   * The dialogs that are open or waiting to open. The key is the tapped or scanned product. All taps on a tile use the
   * same object as the key, so they share one dialog. Each scan creates a new object, so each scan opens a dialog of
   * its own.
   */
  private readonly questions = new Map<Picked, Promise<boolean>>();
  /**
   * Opens the dialogs one after the other, so that no dialog offers a serial number that was chosen in an earlier
   * dialog.
   */
  private readonly dialogQueue = new TaskQueue();

  /**
   * Adds a product to the cart, and returns whether it was added. For some products, such as those with serial numbers,
   * a dialog opens first. The cashier then chooses the quantity there, and `quantity` is ignored.
   */
  add(picked: ProductVariant, quantity = 1, cart?: TargetCart): Promise<boolean> {
    return this.start(picked, () => this.pick(picked, quantity), cart, quantity);
  }

  /** Adds a product from the catalogue. If the product has variants, the cashier chooses one first. */
  addProduct(product: CatalogProduct): Promise<boolean> {
    return this.start(product, async () => {
      const [first] = product.ProductVariants;
      if (product.type !== ProductType.VARIANT && first) {
        return this.pick(asFound(first, product, this.sell.sellingPoint), 1);
      }
      if (await this.isRefusedOffline(product)) return [];
      return async () => this.toItems(product, await this.dialogs.chooseVariant(product));
    });
  }

  /**
   * Opens a dialog in which the cashier chooses packs of a product, such as a box of 12 bottles. Adds these packs to
   * the cart.
   */
  addPacks(product: CatalogProduct): Promise<boolean> {
    return this.start(product, async () => {
      if (await this.isRefusedOffline(product)) return [];
      if (!this.connection.isOnline) return this.refuseOffline(product);
      const hasVariants = product.type === ProductType.VARIANT;
      return async () => {
        const packs = hasVariants
          ? this.dialogs.chooseVariant(product, true)
          : this.dialogs.choosePacks(product);
        return this.toItems(product, await packs);
      };
    });
  }

  /**
   * Adds a product to the cart. `prepare` returns either the items to add, or a function that opens a dialog in which
   * the cashier chooses the items. Returns `true` if the cart has accepted all of them.
   */
  private start(
    picked: Picked,
    prepare: () => Promise<Prepared>,
    cart?: TargetCart,
    quantity = 1,
  ): Promise<boolean> {
    const add = async (meant: TargetCart, lastReport: number) => {
      const saleId = await meant;
      if (saleId === undefined) return this.pendingProducts.reportMissed({ ...picked, quantity });
      const prepared = await prepare();
      const addition = { picked, quantity, saleId, lastReport };
      return typeof prepared === 'function' ? this.ask(addition, prepared) : this.put(addition, prepared);
    };
    return this.pendingProducts.start(picked, add, cart);
  }

  /**
   * Opens a dialog by calling `question`, and puts the items that the cashier chooses into the cart. If other dialogs
   * are still open, waits until they are closed and their items have been added.
   */
  private ask(addition: Addition, question: Question): Promise<boolean> {
    const { picked, quantity, saleId } = addition;
    const asked = this.questions.get(picked);
    if (asked) return asked;
    const choose = async () => (saleId === this.cart.saleId() ? question() : undefined);
    const answered = this.dialogQueue.add(() =>
      choose()
        // Forget the dialog when it has closed. If the cashier taps the tile again, to sell another unit, a new dialog
        // has to open.
        .finally(() => this.questions.delete(picked))
        .then((items) =>
          items ? this.put(addition, items) : this.pendingProducts.reportMissed({ ...picked, quantity }),
        ),
    );
    this.questions.set(picked, answered);
    return answered;
  }

  private async put({ picked, saleId, lastReport }: Addition, items: readonly SellItem[]): Promise<boolean> {
    if (items.length === 0) return false;
    // If this sale has ended, the customer who wanted the product has paid or left. Don't add the product to the next
    // customer's cart.
    const put = async (item: SellItem) =>
      saleId === this.cart.saleId()
        ? this.pendingProducts.put(item, undefined, lastReport)
        : this.pendingProducts.reportMissed({ ...item.variant, quantity: item.quantity });
    const areAdded = (await Promise.all(items.map(put))).every(Boolean);
    // If the cashier has picked a product and then chosen one of its variants, the list of missed products may still
    // contain the product itself, from an earlier attempt.
    if (areAdded && !items.some(({ variant }) => variant.name === picked.name))
      this.pendingProducts.takeFromMissed(picked.name, 1, lastReport);
    return areAdded;
  }

  /**
   * Returns a list with the item to add. If the product can't be sold, the list is empty. If the cashier has to choose
   * something first, such as a serial number, returns a function instead of a list. This function opens a dialog for
   * the choice.
   */
  private async pick(picked: ProductVariant, quantity: number): Promise<Prepared> {
    const isOffline = !this.connection.isOnline;
    if (await this.isRefusedOffline(picked, quantity)) return [];

    switch (missingFor(picked, isOffline)) {
      case 'nothing': {
        // On the sell page with tiles, cashiers can't sell digital products, such as gift cards. The cart would accept
        // these products, so check the product here.
        if (this.isOnGrid && !(await this.validation.isSelectedVariantValid(picked, quantity))) return [];
        const item = mapProductToCartItem(toSingleVariantProduct(picked), picked, this.sell.sellingPoint);
        return [{ ...item, quantity }];
      }
      case 'extras':
        return this.askFirst(picked, quantity, () => this.dialogs.chooseExtras(picked));
      case 'serials':
        return this.askFirst(picked, quantity, () => this.dialogs.chooseSerials(picked));
      case 'product':
        return this.pickPack(picked, quantity);
      case 'network':
        return this.refuseOffline(picked, quantity);
    }
  }

  private get isOnGrid(): boolean {
    return this.storage.getItem(LocalKey.layoutType) === LayoutType.CUSTOMIZED;
  }

  private isRefusedOffline(added: Picked, quantity = 1): Promise<boolean> {
    const { isOnline, isOfflineMode } = this.connection;
    return this.sell.prioritizedValidators({ ...added, quantity }, !isOnline, isOfflineMode);
  }

  private refuseOffline(added: Picked, quantity = 1): [] {
    this.pendingProducts.reportMissed({ ...added, quantity, reason: this.text('not_supported_offline') });
    return [];
  }

  /**
   * Checks whether the product can be sold, and only then calls `choose`, which may open the dialog for extras or
   * serial numbers. This way, the cashier doesn't fill in a dialog for a product that is then refused.
   */
  private async askFirst(
    variant: ProductVariant,
    quantity: number,
    choose: () => Promise<ChosenItem | undefined>,
  ): Promise<Prepared> {
    if (!(await this.validation.isSelectedVariantValid(variant, quantity))) return [];
    return this.toQuestion(toSingleVariantProduct(variant), choose);
  }

  private async pickPack(pack: ProductVariant, quantity: number): Promise<Prepared> {
    const answer = this.products.getProductById(pack.productId);
    const product = await answerOf(
      this.priceMarker.withPriceSetting(answer, ({ ProductVariants }) => ProductVariants),
    );
    const one = buildPackageLine(pack, product);
    return one.variant.trackType === TrackType.SERIAL
      ? this.toQuestion(product, () => this.dialogs.chooseSerials(pack, product))
      : this.toItems(product, [{ ...one, quantity }]);
  }

  private toQuestion(product: CatalogProduct, choose: () => Promise<ChosenItem | undefined>): Question {
    return async () => {
      const chosen = await choose();
      return chosen ? this.toItems(product, [chosen]) : [];
    };
  }

  private toItems(product: CatalogProduct, chosen: readonly ChosenItem[]): readonly SellItem[] {
    const register = this.sell.sellingPoint;
    return chosen.map((item) => mapProductToCartItem(product, item.variant, register, item));
  }
}

/**
 * Converts a variant from the catalogue to the form that the product search returns. In this form, the variant contains
 * its product, and only the extras that are sold at the register's location.
 */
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
