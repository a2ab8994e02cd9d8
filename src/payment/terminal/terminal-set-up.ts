import { inject, Service } from '@angular/core';
import { OverlayService } from '../../components/overlays/overlay-service';
import { StorageService } from '../../core/storage/storage-service';
import { connectedTerminal } from '../../core/terminal/connected-terminal';
import { fetchAhead } from '../../core/timing/fetch-ahead';

const loadPage = fetchAhead(() => import('./payment-management-page'));

/** Lets the cashier set up the phone's card terminal during a payment, with the "Configure" button. */
@Service()
export class TerminalSetUp {
  private readonly overlays = inject(OverlayService);
  private readonly storage = inject(StorageService);

  /** Opens the terminal settings above the payment page. Returns whether the phone has a terminal afterwards. */
  async open(): Promise<boolean> {
    const { PaymentManagementPage } = await loadPage();
    await this.overlays.openDialog(PaymentManagementPage, { inputs: { fromPage: 'paymentPage' } });
    return connectedTerminal(this.storage) !== undefined;
  }
}
