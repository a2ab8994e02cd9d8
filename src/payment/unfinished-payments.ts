import { effect, inject, Service, untracked } from '@angular/core';
import { OverlayService } from '../components/overlays/overlay-service';
import { PaymentUnderWay } from '../core/session/payment-under-way';
import { loadPaymentPage } from './page/load-payment-page';
import { SalePaymentService } from './sale-payment-service';

/** Opens a sale's own page again for what only the cashier can settle, such as after a restart. */
@Service()
export class UnfinishedPayments {
  private readonly payments = inject(SalePaymentService);
  private readonly overlays = inject(OverlayService);

  constructor() {
    const underWay = inject(PaymentUnderWay);
    effect(() => {
      const [saleId] = this.payments.matters().keys();
      if (saleId !== undefined && !underWay.isUnderWay()) untracked(() => void this.openPage(saleId));
    });
  }

  recover(): void {
    this.payments.recover().catch((error: unknown) => {
      console.error('Open payments can’t be read; Pay tries again.', error);
    });
  }

  private async openPage(saleId: string): Promise<void> {
    const { PaymentPage } = await loadPaymentPage();
    await this.overlays.openDialog(PaymentPage, { id: 'paymentPage', inputs: { saleId } });
  }
}
