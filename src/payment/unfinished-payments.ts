import { effect, inject, Service, untracked } from '@angular/core';
import { Router } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { OverlayService } from '../components/overlays/overlay-service';
import { PaymentUnderWay } from '../core/session/payment-under-way';
import { StorageService } from '../core/storage/storage-service';
import { sellPageUrl } from '../registers/sell-page-url';
import { SaleCartService } from '../sale/cart/sale-cart-service';
import { loadPaymentPage } from './page/load-payment-page';
import { SalePaymentService } from './sale-payment-service';

/**
 * Opens the payment page if the cashier still has to do something about an earlier payment. For example, if the app was
 * closed before the card terminal answered, the cashier has to say whether the customer's card was charged. When the
 * cashier closes the payment page, the sell page appears.
 */
@Service()
export class UnfinishedPayments {
  private readonly payments = inject(SalePaymentService);
  private readonly cart = inject(SaleCartService);
  private readonly overlays = inject(OverlayService);
  private readonly router = inject(Router);
  private readonly navigation = inject(NavController);
  private readonly storage = inject(StorageService);
  private readonly underWay = inject(PaymentUnderWay);

  constructor() {
    effect(() => {
      const [saleId] = this.payments.cashierTasks().keys();
      if (saleId !== undefined && this.isWaiting(saleId)) untracked(() => void this.openPage(saleId));
    });
  }

  /**
   * Continues the payments that were unfinished when the app was closed. Resolves once the cart is restored, and
   * doesn't wait for the payments.
   */
  async recover(): Promise<void> {
    await this.cart.recovered;
    this.payments.recover().catch((error: unknown) => {
      console.error('Unfinished payments could not be loaded. The app will retry.', error);
    });
  }

  private async openPage(saleId: string): Promise<void> {
    const sellPage = sellPageUrl(this.storage);
    if (!this.router.url.startsWith(sellPage)) await this.navigation.navigateRoot(sellPage);
    const { PaymentPage } = await loadPaymentPage();
    if (this.isWaiting(saleId))
      await this.overlays.openDialog(PaymentPage, { id: 'paymentPage', inputs: { saleId } });
  }

  private isWaiting(saleId: string): boolean {
    return this.payments.cashierTasks().has(saleId) && !this.underWay.isUnderWay();
  }
}
