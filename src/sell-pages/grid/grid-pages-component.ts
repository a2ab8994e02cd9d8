import {
  afterRenderEffect,
  Component,
  computed,
  ElementRef,
  inject,
  linkedSignal,
  signal,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import {
  arrowBackOutline,
  arrowForwardOutline,
  chevronForwardOutline,
  cubeOutline,
  refreshOutline,
} from 'ionicons/icons';
import { debounceTime, fromEvent } from 'rxjs';
import { isTablet } from '../../components/page/is-tablet';
import type { TileCounter } from '../../components/products/product-tile-component';
import { SubCategoryCardComponent } from '../../components/products/sub-category-card-component';
import { StateComponent } from '../../components/state-component';
import { VariantType } from '../../core/app-constants';
import { UsageEvents } from '../../core/session/usage-events';
import type { CatalogProduct } from '../../products/variant-types';
import { SaleCartService } from '../../sale/cart/sale-cart-service';
import { countInCart } from '../../sale/product-item/count-in-cart';
import { ProductItemComponent } from '../../sale/product-item/product-item-component';
import { AddProductService } from '../add-product-service';
import { CategoryBrowser } from './category-browser';
import type { GridPage } from './grid-pages';

/** Scrolling counts as finished if no scroll event follows within this time. */
const STANDSTILL_MS = 150;

interface ShownPages {
  readonly pages: readonly GridPage[];
  readonly trail: unknown;
  readonly isMoving: boolean;
}

/**
 * Shows the products of the open category as pages of tiles. The cashier turns the pages by swiping or with buttons.
 */
@Component({
  selector: 'app-grid-pages',
  templateUrl: './grid-pages-component.html',
  styleUrl: './grid-pages-component.css',
  imports: [IonIcon, ProductItemComponent, StateComponent, SubCategoryCardComponent, TranslatePipe],
})
export class GridPagesComponent {
  protected readonly browser = inject(CategoryBrowser);
  private readonly cart = inject(SaleCartService);
  private readonly adding = inject(AddProductService);
  private readonly usage = inject(UsageEvents);
  private readonly pane: HTMLElement = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  protected readonly icons = {
    back: arrowBackOutline,
    empty: cubeOutline,
    next: arrowForwardOutline,
    packs: chevronForwardOutline,
    retry: refreshOutline,
  };
  protected readonly isTablet = isTablet();
  protected readonly none: readonly TileCounter[] = [];
  protected readonly inCart = computed(() => countInCart(this.cart.lines()));
  protected readonly rows = computed(() => Math.ceil(this.browser.itemsPerPage() / this.browser.columns()));

  private readonly isMoving = signal(false);
  /**
   * The pages that are shown. New pages are only added after scrolling has ended. Otherwise the browser would jump to
   * the wrong page in Arabic, where the pages run from right to left.
   */
  protected readonly pages = linkedSignal<ShownPages, readonly GridPage[]>({
    source: () => ({
      pages: this.browser.pages(),
      trail: this.browser.openCategories(),
      isMoving: this.isMoving(),
    }),
    computation: ({ pages, trail, isMoving }, before) =>
      before && isMoving && trail === before.source.trail ? before.value : pages,
  });

  private inSight = 0;
  /**
   * The page to which the app is scrolling after a tap on a button. `undefined` if the app isn't scrolling, or if the
   * user has started to swipe in the meantime.
   */
  private scrollTarget: number | undefined;
  private shownTrail: unknown;

  constructor() {
    afterRenderEffect(() => this.moveTo(this.browser.page(), this.pages()));
    const during = (event: string) =>
      fromEvent(this.pane, event, { passive: true }).pipe(takeUntilDestroyed());
    during('scroll').subscribe(() => this.onScroll());
    during('scroll')
      .pipe(debounceTime(STANDSTILL_MS))
      .subscribe(() => this.onScrollEnd());
    during('pointerdown').subscribe(() => (this.scrollTarget = undefined));
    during('wheel').subscribe(() => (this.scrollTarget = undefined));
  }

  /**
   * Whether `page` is the open page or directly next to the open page. Only these pages contain tiles. All other pages
   * stay empty, because creating their tiles would make the app slow.
   */
  protected isNear(page: number): boolean {
    return Math.abs(page - this.browser.page()) <= 1;
  }

  protected isPackageable({ ProductVariants: variants }: CatalogProduct): boolean {
    return variants.some(({ type }) => type === VariantType.Package);
  }

  protected add(product: CatalogProduct): void {
    this.usage.addedByClick(product);
    void this.adding.addProduct(product);
  }

  protected addPacks(product: CatalogProduct): void {
    this.usage.log('add_by_click', { type: 'packed' });
    void this.adding.addPacks(product);
  }

  /**
   * Scrolls to a page of the open category. The scrolling is animated, unless the category has only just been opened.
   */
  private moveTo(page: number, pages: readonly GridPage[]): void {
    const trail = this.browser.openCategories();
    const isSameCategory = trail === this.shownTrail;
    this.shownTrail = trail;
    if (page >= pages.length || (this.scrollTarget ?? this.pageInSight()) === page) return;
    this.scrollTarget = page;
    this.scrollTo(page, isSameCategory ? 'smooth' : 'instant');
  }

  /**
   * Opens the page to which the cashier has swiped. After a tap on "Next", a late scroll event may arrive while the old
   * page is still visible. Such an event is ignored, because it would open the old page again.
   */
  private onScroll(): void {
    this.isMoving.set(true);
    const page = this.pageInSight();
    if (page === undefined || page === this.inSight) return;
    this.inSight = page;
    if (this.scrollTarget === undefined) this.browser.turnTo(page);
  }

  private onScrollEnd(): void {
    const { scrollTarget } = this;
    this.scrollTarget = undefined;
    this.isMoving.set(false);
    if (scrollTarget !== undefined && scrollTarget !== this.pageInSight())
      this.scrollTo(scrollTarget, 'instant');
  }

  private scrollTo(page: number, behavior: ScrollBehavior): void {
    const [first, target] = [this.pane.children[0], this.pane.children[page]];
    if (first instanceof HTMLElement && target instanceof HTMLElement)
      this.pane.scrollTo({ left: target.offsetLeft - first.offsetLeft, behavior });
  }

  /**
   * Returns the number of the visible page of tiles. While another page of the app covers the sell page, the tiles have
   * no width, and the result is `undefined`.
   */
  private pageInSight(): number | undefined {
    const { clientWidth, scrollLeft } = this.pane;
    return clientWidth ? Math.round(Math.abs(scrollLeft) / clientWidth) : undefined;
  }
}
