import { inject, Service, signal } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslateService } from '@ngx-translate/core';
import { AlertService } from '../../core/messages/alert-service';
import { TerminalBinding } from '../../core/terminal/terminal-binding';
import { TerminalFailureService } from './terminal-failure-service';
import { isTaken } from './terminal-failures';

/** "Reconnect" on the sell screens. */
@Service()
export class TerminalReconnection {
  private readonly binding = inject(TerminalBinding);
  private readonly failures = inject(TerminalFailureService);
  private readonly alerts = inject(AlertService);
  private readonly navigation = inject(NavController);
  private readonly translate = inject(TranslateService);

  private readonly running = signal(false);
  readonly isRunning = this.running.asReadonly();

  async run(): Promise<void> {
    if (this.running()) return;
    this.running.set(true);
    try {
      await this.binding.reconnect();
    } catch (error) {
      if (isTaken(error)) await this.alertReconnect();
      else await this.failures.tell('reconnect', error);
    } finally {
      this.running.set(false);
    }
  }

  private async alertReconnect(): Promise<void> {
    const text = (key: string) => this.translate.instant(key) as string;
    await this.alerts.showAlert({
      header: text('Terminal Busy'),
      message: text('The last terminal you used is busy, please connect to a different terminal'),
      cssClass: 'velmo-alert-type-1',
      closeIcon: 'close-outline',
      buttons: [
        { text: text('Cancel'), role: 'cancel', id: 'cancel-button', cssClass: 'cancel-btn' },
        {
          text: text('Select Terminal'),
          cssClass: 'select-btn',
          handler: () => void this.navigation.navigateForward('/settings/payment-management'),
        },
      ],
    });
  }
}
