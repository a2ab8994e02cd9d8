import { Component, effect, ElementRef, inject, input, output, untracked, viewChild } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { ellipsisVertical, printOutline, scanOutline } from 'ionicons/icons';
import { OfflineModeComponent } from '../components/offline-mode/offline-mode-component';
import { HeaderActionComponent } from '../components/page/header-action-component';
import { HeaderComponent } from '../components/page/header-component';
import { SteadyHeightComponent } from '../components/page/steady-height-component';
import { MessageService } from '../core/messages/message-service';
import { MissedProductsComponent } from '../sale/cart/adding/missed-products-component';
import { PendingProducts } from '../sale/cart/adding/pending-products';
import { SaleCartService } from '../sale/cart/sale-cart-service';
import { WholesaleSignComponent } from '../sale/wholesale-sign-component';
import { BackPriority, onBackButton } from './on-back-button';
import { PrinterStatusService } from './printer-status-service';
import { ProductScanner } from './product-scanner';
import { ProductSearch } from './search/product-search';
import { ScannerTyping } from './search/scanner-typing';
import { SellScreen } from './sell-screen';

/**
 * The header of the sell page, in both the list layout and the tile layout. It contains the search and the buttons for
 * the scanner, the printers and the cart options.
 */
@Component({
  selector: 'app-sell-header',
  templateUrl: './sell-header-component.html',
  styles: `
    :host {
      display: contents;
    }
  `,
  imports: [
    HeaderActionComponent,
    HeaderComponent,
    MissedProductsComponent,
    OfflineModeComponent,
    SteadyHeightComponent,
    TranslatePipe,
    WholesaleSignComponent,
  ],
})
export class SellHeaderComponent {
  protected readonly screen = inject(SellScreen);
  protected readonly search = inject(ProductSearch);
  protected readonly scanner = inject(ProductScanner);
  protected readonly printers = inject(PrinterStatusService);
  protected readonly cart = inject(SaleCartService);

  readonly hasSearch = input(true);
  readonly optionsDisabled = input(false);
  /** Whether the page below is empty, so that a banner that moves it can't lead to a tap on the wrong product. */
  readonly isBlank = input(false);
  /**
   * Whether the page has opened completely, so that the hint about printers can appear. The hint is shown only once, so
   * it must not appear before the user can see it.
   */
  readonly mayShowPrinterHint = input(false);

  readonly optionsChosen = output<Event>();

  private readonly header = viewChild.required(HeaderComponent);
  private readonly printerButton = viewChild.required<string, ElementRef<HTMLElement>>('printerButton', {
    read: ElementRef,
  });

  protected readonly icons = { options: ellipsisVertical, printers: printOutline, scan: scanOutline };

  constructor() {
    const header = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const typing = inject(ScannerTyping);
    effect((onCleanup) => {
      if (!this.screen.isInFront()) return;
      const page = {
        header,
        sell: (code: string) => this.scanner.sellFromHandScanner(code),
        receive: (typed: string) => this.header().receiveTyping(typed),
      };
      onCleanup(untracked(() => typing.connect(page)));
    });
    const messages = inject(MessageService);
    // The message about the last sale shows how much change the cashier has to give back. Close it as soon as the
    // cashier adds or searches for a product, so that the next customer doesn't get this change.
    for (const hasNextSaleStarted of [inject(PendingProducts).hasProducts, this.search.text]) {
      effect(() => {
        if (hasNextSaleStarted()) void messages.dismissSuccessMessages();
      });
    }
    const hint = effect(() => {
      if (!this.mayShowPrinterHint() || this.screen.isOffline() || !this.printers.allowsSeveralPrinters())
        return;
      const button = this.printerButton().nativeElement;
      if (button.closest('[inert]')) return;
      hint.destroy();
      untracked(() => void this.printers.showHint(button));
    });
    onBackButton(BackPriority.SearchAndCamera, () => {
      if (!this.screen.isInFront()) return undefined;
      if (this.scanner.isActive()) return () => this.scanner.stop();
      return this.search.isOpen() ? () => this.search.close() : undefined;
    });
  }

  openSearch(): void {
    this.header().openSearch();
  }
}
