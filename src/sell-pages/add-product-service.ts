import { inject, Service } from '@angular/core';
import { TrackType } from '../core/app-constants';
import { LayoutType, ProductType } from '../core/app-enums';
import { answerOf } from '../core/http/answer-of';
import { LocalKey } from '../core/storage/storage-keys';
import { StorageService } from '../core/storage/storage-service';
import { injectText } from '../core/text/inject-text';
import { DashboardService } from '../sale/look-ups/dashboard-service';
import { PricedGoods } from '../sale/look-ups/priced-goods';
import type { CatalogProduct, ExtraLocation, ProductVariant } from '../products/variant-types';
import { OnlineOfflineService } from '../core/connection/online-offline-service';
import { SaleCartService } from '../sale/cart/sale-cart-service';
import { SaleValidationService } from '../sale/cart/checks/sale-validation-service';
import type { ChosenItem, SellItem } from '../sale/cart/adding/sell-item';
import { type MeantCart, StartedAdds } from '../sale/cart/adding/started-adds';
import { buildPackageLine, mapProductToCartItem } from '../sale/cart/adding/to-sell-item';
import { productAround } from '../products/product-around';
import { SaleDialogs } from './sale-dialogs';
import { SellService } from '../sale/sell-service';
import type { SellingPoint } from '../products/stock/stock-availability';
import { needOf } from './product-need';

type Picked = ProductVariant | CatalogProduct;

/** Asks the cashier; nothing when the dialog is left without a choice. */
type Question = () => Promise<readonly SellItem[]>;

/** What goes into the cart as it is, or only once the cashier has chosen. */
type Prepared = readonly SellItem[] | Question;

/** Takes a product from the tap, the search or the scan that picked it to its line in the cart. */
@Service()
export class AddProductService {
  private readonly cart = inject(SaleCartService);
  private readonly started = inject(StartedAdds);
  private readonly sell = inject(SellService);
  private readonly validation = inject(SaleValidationService);
  private readonly dialogs = inject(SaleDialogs);
  private readonly products = inject(DashboardService);
  private readonly priced = inject(PricedGoods);
  private readonly connection = inject(OnlineOfflineService);
  private readonly text = injectText();
  private readonly storage = inject(StorageService);

  /** What is yet to be asked for. Taps on one tile are one question; each scan has found a record of its own. */
  private readonly questions = new Map<Picked, Promise<boolean>>();
  /** settles with the latest of them */
  private latestAnswer: Promise<unknown> = Promise.resolve();

  /** Whether it is in the cart now. The quantity counts where no dialog asks for one. */
  add(picked: ProductVariant, quantity = 1, cart?: MeantCart): Promise<boolean> {
    return this.start(picked, () => this.pick(picked, quantity), cart);
  }

  /** Adds a product of the catalogue. Where it has variants, the cashier chooses first. */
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

  /** Adds packs of a product. */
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

  /** True when the cart took all of it. */
  private start(picked: Picked, prepare: () => Promise<Prepared>, cart?: MeantCart): Promise<boolean> {
    const add = async (meant: MeantCart) => {
      const saleId = await meant;
      if (saleId === undefined) return this.started.miss({ name: picked.name });
      const prepared = await prepare();
      return typeof prepared === 'function'
        ? this.ask(picked, prepared, saleId)
        : this.put(picked, prepared, saleId);
    };
    return this.started.start(picked, add, cart);
  }

  /** One after the other: what there is to choose from depends on what the cart holds by then. */
  private ask(picked: Picked, question: Question, saleId: string): Promise<boolean> {
    const asked = this.questions.get(picked);
    if (asked) return asked;
    const answered = this.latestAnswer
      .then(() => (saleId === this.cart.saleId() ? question() : undefined))
      // The next tap means another one.
      .finally(() => this.questions.delete(picked))
      .then((items) => (items ? this.put(picked, items, saleId) : this.started.miss({ name: picked.name })));
    this.questions.set(picked, answered);
    this.latestAnswer = answered.catch(() => undefined);
    return answered;
  }

  /** In the order of the choice. */
  private async put(picked: Picked, items: readonly SellItem[], saleId: string): Promise<boolean> {
    if (items.length === 0) return false;
    // Its customer has paid or gone; the next one doesn't buy it.
    if (saleId !== this.cart.saleId()) return this.started.miss({ name: picked.name });
    return (await Promise.all(items.map((item) => this.started.put(item)))).every(Boolean);
  }

  /** Nothing, where it is refused. */
  private async pick(picked: ProductVariant, quantity: number): Promise<Prepared> {
    const isOffline = !this.connection.isOnline;
    if (await this.isRefusedOffline(picked)) return [];

    switch (needOf(picked, isOffline)) {
      case 'nothing': {
        // Codes are sold on the list screen only.
        if (this.isOnGrid && !(await this.validation.isSelectedVariantValid(picked))) return [];
        const item = mapProductToCartItem(productAround(picked), picked, this.sell.sellingPoint);
        return [{ ...item, quantity }];
      }
      case 'extras':
        return this.askFirst(picked, () => this.dialogs.chooseExtras(picked));
      case 'serials':
        return this.askFirst(picked, () => this.dialogs.chooseSerials(picked));
      case 'product':
        return this.pickPack(picked);
      case 'network':
        return this.refuseOffline(picked);
    }
  }

  private get isOnGrid(): boolean {
    return this.storage.getItem(LocalKey.layoutType) === LayoutType.CUSTOMIZED;
  }

  private isRefusedOffline(added: Picked): Promise<boolean> {
    const { isOnline, isOfflineMode } = this.connection;
    return this.sell.prioritizedValidators(added, !isOnline, isOfflineMode);
  }

  private refuseOffline({ name }: Picked): [] {
    this.started.miss({ name, reason: this.text('not_supported_offline') });
    return [];
  }

  /** Nobody chooses for a product that is refused in the end. */
  private async askFirst(
    variant: ProductVariant,
    choose: () => Promise<ChosenItem | undefined>,
  ): Promise<Prepared> {
    if (!(await this.validation.isSelectedVariantValid(variant))) return [];
    return this.toQuestion(productAround(variant), choose);
  }

  private async pickPack(pack: ProductVariant): Promise<Prepared> {
    const answer = this.products.getProductById(pack.productId);
    const product = await answerOf(this.priced.of(answer, ({ ProductVariants }) => ProductVariants));
    const one = buildPackageLine(pack, product);
    return one.variant.trackType === TrackType.SERIAL
      ? this.toQuestion(product, () => this.dialogs.chooseSerials(pack, product))
      : this.toItems(product, [one]);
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
