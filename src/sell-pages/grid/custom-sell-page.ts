/*
 * Runs the tile sell page through Ionic's life cycle, while the template and the injected services
 * do the selling. The component provides the browser, search, scanner and screen itself, so its
 * child components share the same instances and these are gone when the page is destroyed. Ionic
 * can keep a page alive under another one, so the constructor registers what lasts for the whole
 * life of the page, and the `ionView` hooks repeat what is needed on every visit.
 */
import { Component, DestroyRef, inject, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';
import { Store } from '@ngxs/store';
import { cloudOfflineOutline, cubeOutline } from 'ionicons/icons';
import { isTablet } from '../../components/page/is-tablet';
import { SteadyHeightComponent } from '../../components/page/steady-height-component';
import { TwoPanesComponent } from '../../components/page/two-panes-component';
import { SkeletonComponent } from '../../components/skeleton-component';
import { StateComponent } from '../../components/state-component';
import { MessageService } from '../../core/messages/message-service';
import { OnboardBannerComponent } from '../../payment/onboarding/onboard-banner-component';
import { ScreenOrientation } from '../../platform/device/screen-orientation';
import { DashboardState } from '../../sale/look-ups/dashboard-state';
import { ProductOffers } from '../../sale/product-item/product-offers';
import { ScanboxComponent } from '../../scanning/scanbox-component';
import { BackPriority, onBackButton } from '../on-back-button';
import { PrinterStatusService } from '../printer-status-service';
import { ProductScanner } from '../product-scanner';
import { SaleDialogs } from '../sale-dialogs';
import { FoundProductsComponent } from '../search/found-products-component';
import { ProductSearch } from '../search/product-search';
import { SellFooterComponent } from '../sell-footer-component';
import { SellHeaderComponent } from '../sell-header-component';
import { SellScreen } from '../sell-screen';
import { InvoiceSummaryComponent } from '../summary/invoice-summary-component';
import { CategoryBarComponent } from './category-bar-component';
import { CategoryBrowser } from './category-browser';
import { CategoryProducts } from './category-products';
import { GridPagesComponent } from './grid-pages-component';
import { PageTurnerComponent } from './page-turner-component';

/**
 * The sell page in the tile layout, with tiles for categories and products. On a tablet, the cart is shown beside the
 * tiles.
 */
@Component({
  selector: 'app-custom-sell',
  templateUrl: './custom-sell-page.html',
  styles: `
    app-skeleton {
      padding: var(--till-space-2);
    }
  `,
  providers: [CategoryBrowser, CategoryProducts, ProductOffers, ProductScanner, ProductSearch, SellScreen],
  imports: [
    CategoryBarComponent,
    FoundProductsComponent,
    GridPagesComponent,
    InvoiceSummaryComponent,
    IonContent,
    OnboardBannerComponent,
    PageTurnerComponent,
    ScanboxComponent,
    SellFooterComponent,
    SellHeaderComponent,
    SkeletonComponent,
    StateComponent,
    SteadyHeightComponent,
    TranslatePipe,
    TwoPanesComponent,
  ],
})
export class CustomSellPage {
  protected readonly screen = inject(SellScreen);
  protected readonly browser = inject(CategoryBrowser);
  protected readonly search = inject(ProductSearch);
  protected readonly scanner = inject(ProductScanner);
  protected readonly printers = inject(PrinterStatusService);
  protected readonly dialogs = inject(SaleDialogs);
  private readonly store = inject(Store);
  private readonly messages = inject(MessageService);
  private readonly orientation = inject(ScreenOrientation);

  protected readonly icons = {
    empty: cubeOutline,
    failed: cloudOfflineOutline,
  };
  protected readonly isTablet = isTablet();
  protected readonly isSearchPermitted = this.store.selectSignal(DashboardState.getSearchPermission);
  /**
   * True from the end of the transition into the page until the page starts to leave.
   */
  protected readonly isOpen = signal(false);

  constructor() {
    // The condition is checked when the callback runs, not here. At the top level, or while
    // another page is in front, the callback returns `undefined` and offers no action of its own.
    onBackButton(BackPriority.Category, () =>
      this.screen.isInFront() && this.browser.isInside() ? () => this.browser.leave() : undefined,
    );
    // The lock is released on destruction and not in `ionViewWillLeave`, so a page that opens on
    // top of this one stays in landscape too.
    inject(DestroyRef).onDestroy(() => {
      if (this.isTablet) void this.orientation.unlock();
    });
  }

  ionViewWillEnter(): void {
    if (this.isTablet) void this.orientation.lock('landscape');
    // If `enter` returns false, the search and the open category stay as the cashier left them.
    if (this.screen.enter()) {
      this.search.close();
      this.browser.reset();
    }
    // Runs on every visit, whatever `enter` returned, and isn't awaited, so the page doesn't wait
    // for the printers.
    void this.printers.refresh();
  }

  ionViewDidEnter(): void {
    this.isOpen.set(true);
  }

  ionViewWillLeave(): void {
    this.isOpen.set(false);
    // The back button callback from the constructor stays registered while the page is covered. It
    // reads this signal, and without the reset it could close a category on a page that the
    // cashier can't see.
    this.screen.isInFront.set(false);
    this.scanner.stop();
  }

  protected openPopover(event: Event): void {
    // While offline, the tap leads to a message and the options stay closed.
    if (this.screen.isOffline()) void this.messages.offline();
    else void this.dialogs.showOptions(event);
  }
}
