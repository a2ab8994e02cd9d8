import { Component, effect, ElementRef, inject, input, output, untracked, viewChild } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { ellipsisVertical, printOutline, scanOutline } from 'ionicons/icons';
import { HeaderActionComponent } from '../components/page/header-action-component';
import { HeaderComponent } from '../components/page/header-component';
import { OfflineModeComponent } from '../components/offline-mode/offline-mode-component';
import { MessageService } from '../core/messages/message-service';
import { StartedAdds } from '../sale/cart/adding/started-adds';
import { WholesaleSignComponent } from '../sale/wholesale-sign-component';
import { PrinterStatusService } from './printer-status-service';
import { ProductScanner } from './product-scanner';
import { MissedGoodsComponent } from './missed-goods-component';
import { BackPriority, onBackButton } from './on-back-button';
import { ProductSearch } from './search/product-search';
import { ScannerTyping } from './search/scanner-typing';
import { SellScreen } from './sell-screen';

/** The top of both sell screens: search, scanner, printers and the cart's options. */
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
    MissedGoodsComponent,
    OfflineModeComponent,
    TranslatePipe,
    WholesaleSignComponent,
  ],
})
export class SellHeaderComponent {
  protected readonly screen = inject(SellScreen);
  protected readonly search = inject(ProductSearch);
  protected readonly scanner = inject(ProductScanner);
  protected readonly printers = inject(PrinterStatusService);

  readonly hasSearch = input(true);
  readonly optionsDisabled = input(false);
  /** The page is open, so the printer button may speak up: once, and not from under an announcement. */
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
        sell: (code: string) => this.scanner.sellTyped(code),
        receive: (typed: string) => this.header().receiveTyping(typed),
      };
      onCleanup(untracked(() => typing.goTo(page)));
    });
    const messages = inject(MessageService);
    // The next customer's article is added or looked for: the change of the last sale would be taken for theirs.
    for (const isNextBegun of [inject(StartedAdds).hasGoods, this.search.text]) {
      effect(() => {
        if (isNextBegun()) void messages.dismissNews();
      });
    }
    const hint = effect(() => {
      if (!this.mayShowPrinterHint() || this.screen.isOffline() || !this.printers.mayBeSeveral()) return;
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
