import { inject, Service } from '@angular/core';
import { ModalController } from '@ionic/angular/modal-controller';
import { PopoverController } from '@ionic/angular/popover-controller';
import { LocalKey } from '../storage/storage-keys';
import { StorageService } from '../storage/storage-service';
import { injectText } from '../text/inject-text';
import { fetchAhead } from '../timing/fetch-ahead';

const loadOfflineInfo = fetchAhead(() => import('./offline-info-component'));
const loadPrinterHint = fetchAhead(() => import('./printer-hint-component'));

/** Explains features to the user. Each explanation is shown only once per device. */
@Service()
export class HintService {
  private readonly modals = inject(ModalController);
  private readonly popovers = inject(PopoverController);
  private readonly storage = inject(StorageService);
  private readonly text = injectText();

  /** @deprecated This app doesn't use it. Kept for other apps that share this code. */
  async explainOfflineMode(): Promise<void> {
    if (this.storage.getItem(LocalKey.visitedOfflineInfo)) return;
    const { OfflineInfoComponent } = await loadOfflineInfo();
    const modal = await this.modals.create({
      component: OfflineInfoComponent,
      cssClass: 'full-screen-modal',
      htmlAttributes: { 'aria-label': this.text('Offline mode') },
    });
    await modal.present();
  }

  /** Shows a hint next to the printer button. The hint says that several printers can be connected. */
  async explainPrinters(button: Element): Promise<void> {
    const { PrinterHintComponent } = await loadPrinterHint();
    const hint = await this.popovers.create({
      component: PrinterHintComponent,
      event: new CustomEvent('hint', { detail: { ionShadowTarget: button } }),
      mode: 'ios',
      translucent: false,
      // Leave the focus on the sell page, so that this page still receives a barcode scanner's keystrokes.
      focusTrap: false,
      keyboardClose: false,
      htmlAttributes: {
        role: 'dialog',
        'aria-label': this.text('Multiple Printers'),
      },
    });
    // If the page has closed while the hint was loading, there is no printer button left to point at. So remove the
    // hint.
    if (!button.isConnected) {
      hint.remove();
      return;
    }
    const giveWay = () => void hint.dismiss();
    // Any keystroke closes the hint. Listen in the capture phase, because the code that recognises barcode scans stops
    // some keystrokes before they reach the elements of the page.
    document.addEventListener('keydown', giveWay, { once: true, capture: true });
    void hint.onDidDismiss().then(() => document.removeEventListener('keydown', giveWay, true));
    await hint.present();
  }
}
