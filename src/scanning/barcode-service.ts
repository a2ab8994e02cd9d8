import { inject, Service } from '@angular/core';
import { AlertService } from '../core/messages/alert-service';
import { injectText } from '../core/text/inject-text';
import { Camera } from '../platform/device/camera';
import { Device } from '../platform/device/device';

/** Asks the user to let the app use the camera for scanning. */
@Service()
export class BarcodeService {
  private readonly alerts = inject(AlertService);
  private readonly text = injectText();
  private readonly camera = inject(Camera);
  private readonly device = inject(Device);

  /**
   * Asks for permission to use the camera. "denied" means that the user can only allow the camera in the system
   * settings. "pending" means that the user has just refused, but that the app can ask again.
   */
  async checkPermission(): Promise<'granted' | 'denied' | 'pending'> {
    const before = await this.camera.permission();
    const after = await this.camera.requestPermission();
    if (before === 'denied' && after === 'denied') return 'denied';
    return after === 'granted' ? 'granted' : 'pending';
  }

  async showPermissionAlert(): Promise<void> {
    await this.alerts.showAlert({
      header: this.text('Velmo access to the camera is rejected please enable it from app setting'),
      cssClass: 'velmo-alert-type-1',
      buttons: [
        { text: this.text('Close'), role: 'cancel', cssClass: 'secondary', id: 'cancel-button' },
        {
          text: this.text('Open Setting'),
          id: 'confirm-button',
          handler: () => void this.device.openAppSettings(),
        },
      ],
    });
  }
}
