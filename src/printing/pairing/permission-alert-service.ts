import { inject, Service } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { AlertService } from '../../core/messages/alert-service';
import { Device } from '../../platform/device/device';

/** Says what the app isn't allowed to do, and leads to where the user can allow it. */
@Service()
export class PermissionAlertService {
  private readonly alerts = inject(AlertService);
  private readonly device = inject(Device);
  private readonly translate = inject(TranslateService);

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
        { text: this.translate.instant('Close') as string, role: 'cancel', handler: leave },
        { text: this.translate.instant('Open Setting') as string, handler: openSettings },
      ],
    });
  }
}
