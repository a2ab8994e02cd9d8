import { computed, DestroyRef, effect, inject, Injectable, signal, untracked } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { Store } from '@ngxs/store';
import { filter, fromEvent, lastValueFrom, map, type Observable, skip, startWith, tap } from 'rxjs';
import { isTablet } from '../../components/page/is-tablet';
import { OnlineOfflineService } from '../../core/connection/online-offline-service';
import { MessageService } from '../../core/messages/message-service';
import { SessionEvents } from '../../core/session/session-events';
import { UsageEvents } from '../../core/session/usage-events';
import { LocalKey } from '../../core/storage/storage-keys';
import { StorageService } from '../../core/storage/storage-service';
import { RetryDelay } from '../../core/timing/retry-delay';
import { CategoryCacheService } from '../../offline/catalogue/category-cache-service';
import { CategoryStoreService } from '../../offline/catalogue/category-store-service';
import { LookUpService } from '../../offline/catalogue/look-up-service';
import { Analytics } from '../../platform/clouds/analytics';
import { Device } from '../../platform/device/device';
import { RegisterService } from '../../registers/register-service';
import type { LayoutCategory } from '../../registers/register-types';
import { CartRulesService } from '../../sale/cart/checks/cart-rules-service';
import { SaleCartService } from '../../sale/cart/sale-cart-service';
import { SetSearch } from '../../sale/look-ups/dashboard-state-actions';
import { SellScreen } from '../sell-screen';
import { CategoryProducts } from './category-products';
import { splitIntoPages, firstPlaceOf, getColumns, getItemperpage, pageOf, toCells } from './grid-pages';
import { followTrail, getSubCategories, getTopLevelCategories } from './layout-categories';

const FIRST_RETRY_MS = 2_000;
const LAST_RETRY_MS = 60_000;
/**
 * Products are loaded ahead, so that the cashier doesn't have to wait when turning the page. Each request loads
 * `PAGES_PER_REQUEST` pages of tiles. When fewer than `PAGES_AHEAD` loaded pages remain after the current one, the app
 * sends the next request.
 */
const [PAGES_PER_REQUEST, PAGES_AHEAD] = [4, 2];

interface KnownLayout {
  readonly categories: readonly LayoutCategory[];
  /**
   * Whether the back end has sent these categories. Otherwise, they were read from the device's storage and may be
   * outdated.
   */
  readonly isServed: boolean;
}

/**
 * Loads the categories for the tile version of the sell page. Remembers which category is open, and which page of its
 * tiles is shown.
 */
@Injectable()
export class CategoryBrowser {
  private readonly store = inject(Store);
  private readonly storage = inject(StorageService);
  private readonly usage = inject(UsageEvents);
  private readonly messages = inject(MessageService);
  private readonly connection = inject(OnlineOfflineService);
  private readonly registers = inject(RegisterService);
  private readonly categoryCache = inject(CategoryCacheService);
  private readonly categoryStore = inject(CategoryStoreService);
  private readonly lookUp = inject(LookUpService);
  private readonly cart = inject(SaleCartService);
  private readonly screen = inject(SellScreen);
  private readonly products = inject(CategoryProducts);
  private readonly rules = inject(CartRulesService);
  private readonly analytics = inject(Analytics);
  private readonly device = inject(Device);

  /** The loading status of the list of categories. The products of each category have a loading status of their own. */
  readonly status = signal<'loading' | 'ready' | 'failed'>('loading');
  private readonly layout = signal<readonly LayoutCategory[]>([]);
  readonly categories = computed(() => getTopLevelCategories(this.layout()));
  /** The path to the open category: first the category in the category bar, then each opened subcategory. */
  readonly openCategories = signal<readonly LayoutCategory[]>([]);
  readonly isInside = computed(() => this.openCategories().length > 1);
  /**
   * The name of the parent category, shown on the button that leads back to the parent. Empty if the open category has
   * no parent.
   */
  readonly parentName = computed(() => this.openCategories().at(-2)?.name ?? '');
  private readonly shown = computed(() => this.openCategories().at(-1));

  private readonly window = toSignal(
    fromEvent(window, 'resize').pipe(
      startWith(undefined),
      map(() => ({ width: innerWidth, height: innerHeight })),
    ),
    { requireSync: true },
  );
  readonly itemsPerPage = computed(() => getItemperpage(this.window().width, this.window().height));
  readonly columns = computed(() => getColumns(this.window().width, this.itemsPerPage()));
  private readonly isTablet = isTablet();

  readonly pages = computed(() => {
    const [category, itemsPerPage] = [this.shown(), this.itemsPerPage()];
    if (!category) return [];
    const subCategories = getSubCategories(category, this.layout());
    const cells = toCells(category, subCategories, this.products.of(category), itemsPerPage);
    return splitIntoPages(cells, { itemsPerPage, isTablet: this.isTablet, isInside: this.isInside() });
  });
  /**
   * The position of the first tile on the open page, counted from the start of the category. If the number of tiles per
   * page changes, for example because the on-screen keyboard opens, the app shows the page that now contains this tile.
   */
  private readonly firstPlace = signal(0);
  readonly page = computed(() => pageOf(this.firstPlace(), this.pages()));

  private readonly retry = new RetryDelay(FIRST_RETRY_MS, LAST_RETRY_MS);
  private latestLoad = 0;
  /**
   * Whether the categories were loaded from the device, because the back end didn't answer in time. If so, the app
   * shows the products that are stored on the device, and doesn't wait for the back end again.
   */
  private isLayoutFromDevice = false;

  constructor() {
    this.connection.connectionChanged.pipe(skip(1), takeUntilDestroyed()).subscribe(() => this.loadAgain());
    // Load the products again when the cart becomes empty, because this usually means that a sale has just changed the
    // stock. While the cart is empty, also load them again when the shop starts or stops including tax in its prices.
    effect(() => {
      this.rules.priceConfiguration();
      if (this.cart.isEmpty()) untracked(() => this.products.lookUpAgain());
    });
    effect(() => {
      const category = this.shown();
      if (category && this.isMoreWanted(category)) untracked(() => void this.loadProducts(category));
    });
    // Close the open category when the user signs out. Signing out empties the cart, and whenever the cart is emptied,
    // the products of the open category are loaded again. That would fail without a signed-in user.
    inject(SessionEvents)
      .signedOut.pipe(takeUntilDestroyed())
      .subscribe(() => this.openCategories.set([]));
    inject(DestroyRef).onDestroy(() => {
      this.latestLoad++;
      this.retry.cancel();
    });
  }

  /**
   * Forgets all categories and products, and loads the categories again. Call this when the user has switched to
   * another register, because each register can show different categories.
   */
  reset(): void {
    this.products.clear();
    this.layout.set([]);
    this.openCategories.set([]);
    void this.load();
  }

  async load(): Promise<void> {
    const load = ++this.latestLoad;
    this.retry.cancel();
    if (this.layout().length === 0) this.status.set('loading');
    const trace = this.device.isDesktop ? undefined : this.analytics.startTrace('productLoadOnSellScreen');
    const answers = this.lookUp
      .ask(this.askBackEnd(), () => this.askDevice())
      .pipe(
        filter(() => load === this.latestLoad),
        tap((layout) => {
          this.applyLayout(layout);
          trace?.stop();
        }),
      );
    const last = await lastValueFrom(answers, { defaultValue: undefined });
    if (load !== this.latestLoad || last?.isServed) return;
    if (this.status() === 'loading') this.status.set('failed');
    if (this.connection.isOnline) this.retry.schedule(() => this.loadAgain());
  }

  /**
   * Loads the categories and the products again. Called when the device goes online or offline, and as a retry when the
   * back end hasn't sent the categories. Online, the data comes from the back end. Offline, it comes from the device's
   * storage.
   */
  private loadAgain(): void {
    this.products.lookUpAgain();
    void this.load();
  }

  /**
   * Opens the category that the cashier has tapped in the category bar. If that category is already open, goes back one
   * level instead.
   */
  open(category: LayoutCategory): void {
    if (category.id === this.openCategories()[0]?.id) {
      this.leave();
      return;
    }
    this.usage.log('switch_category', { name: category.name });
    if (this.screen.canSell()) this.show([category]);
    else void this.messages.offline();
  }

  enter(subCategory: LayoutCategory): void {
    this.show([...this.openCategories(), subCategory]);
  }

  leave(): void {
    if (this.isInside()) this.show(this.openCategories().slice(0, -1));
  }

  turnTo(page: number): void {
    if (page !== this.page() && page >= 0 && page < this.pages().length)
      this.firstPlace.set(firstPlaceOf(page, this.pages()));
  }

  retryProducts(): void {
    const category = this.shown();
    if (category) void this.loadProducts(category);
  }

  private show(openCategories: readonly LayoutCategory[]): void {
    this.openCategories.set(openCategories);
    this.firstPlace.set(0);
  }

  private get layoutId(): number {
    return Number(this.storage.getItem(LocalKey.registerLayoutId));
  }

  private askBackEnd(): Observable<KnownLayout> {
    const { layoutId } = this;
    return this.registers.getLayouts(layoutId).pipe(
      map(({ hasSearchBox, LayoutCategories: categories }) => {
        this.store.dispatch(new SetSearch(hasSearchBox));
        this.categoryCache.setCategoryData(categories, layoutId);
        return { categories, isServed: true };
      }),
    );
  }

  private async askDevice(): Promise<KnownLayout | undefined> {
    const categories = await this.categoryStore.getLayoutCategories(this.layoutId);
    return categories && { categories, isServed: false };
  }

  /** Shows the categories that have just been loaded. The open category stays open if it still exists. */
  private applyLayout({ categories: layout, isServed }: KnownLayout): void {
    this.isLayoutFromDevice = !isServed;
    this.layout.set(layout);
    this.status.set('ready');
    const openCategories = followTrail(this.openCategories(), layout);
    if (openCategories.length > 0 && openCategories.length === this.openCategories().length)
      this.openCategories.set(openCategories);
    else this.show(openCategories.length > 0 ? openCategories : this.categories().slice(0, 1));
  }

  private isMoreWanted(category: LayoutCategory): boolean {
    const { status, nextPlace, products } = this.products.of(category);
    const wanted = (this.page() + 1 + PAGES_AHEAD) * this.itemsPerPage();
    return status === 'partial' && Math.min(nextPlace, products.length) < wanted;
  }

  private loadProducts(category: LayoutCategory): Promise<void> {
    return this.products.loadMore(category, PAGES_PER_REQUEST * this.itemsPerPage(), this.isLayoutFromDevice);
  }
}
