import { inject, Service } from '@angular/core';
import { ModalController } from '@ionic/angular/modal-controller';
import { PopoverController } from '@ionic/angular/popover-controller';
import { fetchAhead } from '../timing/fetch-ahead';
import { LocalKey } from '../storage/storage-keys';
import { StorageService } from '../storage/storage-service';
import { injectText } from '../text/inject-text';

const loadOfflineInfo = fetchAhead(() => import('./offline-info-component'));
const loadPrinterHint = fetchAhead(() => import('./printer-hint-component'));

/** What is explained once per device. */
@Service()
export class HintService {
  private readonly modals = inject(ModalController);
  private readonly popovers = inject(PopoverController);
  private readonly storage = inject(StorageService);
  private readonly text = injectText();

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

  /** Points out, beside their button, that several printers can be connected. */
  async explainPrinters(button: Element): Promise<void> {
    const { PrinterHintComponent } = await loadPrinterHint();
    const hint = await this.popovers.create({
      component: PrinterHintComponent,
      event: new CustomEvent('hint', { detail: { ionShadowTarget: button } }),
      mode: 'ios',
      translucent: false,
      // The sell page beneath goes on taking what a scanner types, and the hint gives way to it.
      focusTrap: false,
      keyboardClose: false,
      htmlAttributes: {
        role: 'dialog',
        'aria-label': this.text('Multiple Printers'),
      },
    });
    // The page may have gone meanwhile, such as when its register begins to sell elsewhere.
    if (!button.isConnected) {
      hint.remove();
      return;
    }
    const giveWay = () => void hint.dismiss();
    // Nothing below the document hears of a scanner's keys.
    document.addEventListener('keydown', giveWay, { once: true, capture: true });
    void hint.onDidDismiss().then(() => document.removeEventListener('keydown', giveWay, true));
    await hint.present();
  }
}
