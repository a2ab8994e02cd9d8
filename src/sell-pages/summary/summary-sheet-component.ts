import { Component, effect, inject, input, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { OfflineModeComponent } from '../../components/offline-mode/offline-mode-component';
import { OverlayFrameComponent } from '../../components/overlays/overlay-frame-component';
import { OverlayRef } from '../../components/overlays/overlay-ref';
import { LayoutType } from '../../core/app-enums';
import { UsageEvents } from '../../core/session/usage-events';
import { LocalKey } from '../../core/storage/storage-keys';
import { StorageService } from '../../core/storage/storage-service';
import type { CartLine } from '../../sale/cart/cart-line';
import { SaleCartService } from '../../sale/cart/sale-cart-service';
import { PayButtonComponent } from './pay-button-component';
import { SummaryLinesComponent } from './summary-lines-component';
import { SummaryTotalsComponent } from './summary-totals-component';

/** A sheet that shows the cart and lets the cashier start the payment. Closes with `true` if the customer has paid. */
@Component({
  selector: 'app-summary-sheet',
  template: `
    <app-overlay-frame [heading]="'Invoice Summary' | translate">
      @if (!hasListBelow) {
        <app-offline-mode />
        <app-summary-lines (chosen)="editLine()($event)" />
      }
      <app-summary-totals />
      <app-pay-button
        mainAction
        [disabled]="overlay.isBusy() || cart.isChanging()"
        (chosen)="openPayment()"
      />
    </app-overlay-frame>
  `,
  styleUrl: './summary-sheet-component.css',
  imports: [
    OfflineModeComponent,
    OverlayFrameComponent,
    PayButtonComponent,
    SummaryLinesComponent,
    SummaryTotalsComponent,
    TranslatePipe,
  ],
})
export class SummarySheetComponent {
  readonly overlay = inject<OverlayRef<boolean>>(OverlayRef);
  protected readonly cart = inject(SaleCartService);
  private readonly usage = inject(UsageEvents);

  readonly editLine = input.required<(line: CartLine) => Promise<void>>();
  /** Opens the payment page and returns `true` if the customer has paid. */
  readonly pay = input.required<() => Promise<boolean>>();

  /**
   * Whether the sell page behind this sheet already lists the products in the cart. The sheet then doesn't list them
   * again.
   */
  protected readonly hasListBelow =
    inject(StorageService).getItem(LocalKey.layoutType) === LayoutType.CLASSIC;

  private readonly isPaying = signal(false);

  constructor() {
    this.usage.showScreen('InvoiceSummary');
    this.overlay.beBusyWhile(this.isPaying);
    effect(() => {
      if (this.cart.isEmpty() && !this.overlay.isBusy()) void this.overlay.cancel();
    });
  }

  protected async openPayment(): Promise<void> {
    if (this.cart.generalDiscount().amount > 0) this.usage.log('invoice_discount', {});
    this.isPaying.set(true);
    try {
      if (await this.pay()()) await this.overlay.close(true);
    } finally {
      this.isPaying.set(false);
    }
  }
}
