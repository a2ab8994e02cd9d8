import { inject, Service } from '@angular/core';
import { Router } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { AlertService } from '../../core/messages/alert-service';
import { PaymentUnderWay } from '../../core/session/payment-under-way';
import { LocalKey } from '../../core/storage/storage-keys';
import { StorageService } from '../../core/storage/storage-service';
import { injectText } from '../../core/text/inject-text';
import { BackButton, LEAVE_PAGE_PRIORITY } from '../../platform/device/back-button';
import { Device } from '../../platform/device/device';
import { sellPageUrl } from '../../registers/sell-page-url';

/** On these pages, the back button asks whether to close the app. */
const topPages = ['/custom-sell', '/classic-sell', '/invoice-list', '/settings', '/app-dashboard'];
/**
 * These pages replace the sell page in the browser's history, so `history.back()` can't return to the sell page. The
 * device's back button opens the sell page instead.
 */
const registerPages = ['/switch-location', '/close-register'];

/** Handles the device's back button: goes to the previous page or, on the main pages, asks whether to close the app. */
@Service()
export class BackNavigation {
  private readonly router = inject(Router);
  private readonly navigation = inject(NavController);
  private readonly alerts = inject(AlertService);
  private readonly text = injectText();
  private readonly storage = inject(StorageService);
  private readonly payment = inject(PaymentUnderWay);
  private readonly device = inject(Device);
  private readonly backButton = inject(BackButton);

  private isExitAlertOpen = false;

  start(): void {
    this.backButton.onPress(LEAVE_PAGE_PRIORITY, () => {
      const { url } = this.router;
      // Remove the query parameters that the side menu adds to URLs, so that only the path is compared below.
      const [path = ''] = url.split('?');
      const isSignInPage = url === '/auth/login' && this.storage.getItem(LocalKey.language) !== null;
      if (isSignInPage || topPages.includes(path)) {
        void this.showExitConfirm();
      } else if (!registerPages.includes(path)) {
        history.back();
      } else if (!this.payment.isUnderWay()) {
        // Open the sell page. `history.back()` can't do this here, because the current page has replaced the sell page
        // in the browser's history.
        void this.navigation.navigateRoot(sellPageUrl(this.storage), { replaceUrl: true });
      }
    });
  }

  /** Asks the user whether to close the app. Resolves when the user has answered. */
  async showExitConfirm(): Promise<void> {
    if (this.isExitAlertOpen) return;
    this.isExitAlertOpen = true;
    await this.alerts.ask({
      header: this.text('App termination'),
      message: this.text('Do you want to close the app?'),
      buttons: [
        { text: this.text('Stay'), role: 'cancel' },
        { text: this.text('Exit'), handler: () => this.device.exitApp() },
      ],
    });
    this.isExitAlertOpen = false;
  }
}
