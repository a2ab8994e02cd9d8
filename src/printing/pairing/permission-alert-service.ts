import { inject, Service } from '@angular/core';
import { AlertService } from '../../core/messages/alert-service';
import { injectText } from '../../core/text/inject-text';
import { Device } from '../../platform/device/device';

/** Says what the app isn't allowed to do, and leads to where the user can allow it. */
@Service()
export class PermissionAlertService {
  private readonly alerts = inject(AlertService);
  private readonly device = inject(Device);
  private readonly text = injectText();

  /** Takes translated texts. Calls `leave` at either button: without the permission there is nothing to do. */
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
