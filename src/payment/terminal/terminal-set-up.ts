import { inject, Service } from '@angular/core';
import { OverlayService } from '../../components/overlays/overlay-service';
import { StorageService } from '../../core/storage/storage-service';
import { connectedTerminal } from '../../core/terminal/connected-terminal';
import { fetchAhead } from '../../core/timing/fetch-ahead';

const loadPage = fetchAhead(() => import('./payment-management-page'));

/** Lets the cashier set up the phone as a card terminal during a payment, after a tap on "Configure". */
@Service()
export class TerminalSetUp {
  private readonly overlays = inject(OverlayService);
  private readonly storage = inject(StorageService);

  /**
   * Opens the terminal settings in a dialog on top of the payment page. When the user closes the dialog, returns
   * whether the phone is now set up as a card terminal.
   */
  async open(): Promise<boolean> {
    const { PaymentManagementPage } = await loadPage();
    await this.overlays.openDialog(PaymentManagementPage, { inputs: { fromPage: 'paymentPage' } });
    return connectedTerminal(this.storage) !== undefined;
  }
}
