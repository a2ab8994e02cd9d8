import { effect, inject, Service, untracked } from '@angular/core';
import { OverlayService } from '../components/overlays/overlay-service';
import { PaymentUnderWay } from '../core/payment-under-way';
import { reportSyncFailure } from '../offline/merchant-run';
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
    this.payments.recover().catch(reportSyncFailure);
  }

  private async openPage(saleId: string): Promise<void> {
    const { PaymentPage } = await import('./payment-page');
    await this.overlays.openDialog(PaymentPage, {
      id: 'paymentPage',
      inputs: { saleId },
      backdropDismiss: false,
    });
  }
}
