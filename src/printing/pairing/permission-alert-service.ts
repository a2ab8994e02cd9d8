import { inject, Service } from '@angular/core';
import { AlertService } from '../../core/messages/alert-service';
import { injectText } from '../../core/text/inject-text';
import { Device } from '../../platform/device/device';

/** Tells the user which permission is missing and offers to open the app's settings, where the user can allow it. */
@Service()
export class PermissionAlertService {
  private readonly alerts = inject(AlertService);
  private readonly device = inject(Device);
  private readonly text = injectText();

  /**
   * Tells the user that the app lacks a permission, such as access to the device's location. The alert has a button
   * that opens the app's settings and a button that closes the alert. Both call `leave`, which closes the current page
   * or dialog, because the page or dialog can't work without the permission. The header and the message must already be
   * translated.
   */
  async show(header: string, message: string, leave: () => void): Promise<void> {
    const openSettings = () => {
      leave();
      void this.device.openAppSettings();
    };
    await this.alerts.showAlert({
      header,
      message,
      cssClass: 'velmo-alert-type-1',
      buttons: [
        { text: this.text('Close'), role: 'cancel', handler: leave },
        { text: this.text('Open Setting'), handler: openSettings },
      ],
    });
  }
}
