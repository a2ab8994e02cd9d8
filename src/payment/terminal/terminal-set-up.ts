import { inject, Service } from '@angular/core';
import { OverlayService } from '../../components/overlays/overlay-service';
import { fetchAhead } from '../../core/timing/fetch-ahead';
import { StorageService } from '../../core/storage/storage-service';
import { connectedTerminal } from '../../core/terminal/connected-terminal';

const loadPage = fetchAhead(() => import('./payment-management-page'));

/** "Configure" beside a payment by phone. */
@Service()
export class TerminalSetUp {
  private readonly overlays = inject(OverlayService);
  private readonly storage = inject(StorageService);

  /** Opens the terminals above the payment. Whether this phone is one afterwards. */
  async open(): Promise<boolean> {
    const { PaymentManagementPage } = await loadPage();
    await this.overlays.openDialog(PaymentManagementPage, { inputs: { fromPage: 'paymentPage' } });
    return connectedTerminal(this.storage) !== undefined;
  }
}
