/*
 * Runs one reconnection attempt at a time and turns a failure into a message for the cashier.
 * `run` asks the binding to reconnect. An error that calls for another terminal leads to an alert
 * with a way to the payment settings, and any other error goes to the failure service. `isRunning`
 * stays true until that message call has settled too.
 */
import { inject, Service, signal } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { AlertService } from '../../core/messages/alert-service';
import { TerminalBinding } from '../../core/terminal/terminal-binding';
import { needsOtherTerminal } from '../../core/terminal/terminal-error';
import { injectText } from '../../core/text/inject-text';
import { TerminalFailureService } from './terminal-failure-service';

/** Reconnects the phone to its card terminal when the cashier taps "Reconnect" on a sales page. */
@Service()
export class TerminalReconnection {
  private readonly binding = inject(TerminalBinding);
  private readonly failures = inject(TerminalFailureService);
  private readonly alerts = inject(AlertService);
  private readonly navigation = inject(NavController);
  private readonly text = injectText();

  private readonly running = signal(false);
  readonly isRunning = this.running.asReadonly();

  async run(): Promise<void> {
    // A second call during an attempt returns at once. There is no `await` between this check and
    // the next line, so two calls can't both pass.
    if (this.running()) return;
    this.running.set(true);
    try {
      await this.binding.reconnect();
    } catch (error) {
      if (needsOtherTerminal(error)) await this.alertReconnect();
      else await this.failures.tell('reconnect', error);
    } finally {
      // Also runs if showing the message fails. Otherwise `running` would stay true and block
      // later attempts.
      this.running.set(false);
    }
  }

  private async alertReconnect(): Promise<void> {
    await this.alerts.showAlert({
      header: this.text('Terminal Busy'),
      message: this.text('The last terminal you used is busy, please connect to a different terminal'),
      cssClass: 'velmo-alert-type-1',
      closeIcon: 'close-outline',
      buttons: [
        { text: this.text('Cancel'), role: 'cancel', id: 'cancel-button', cssClass: 'cancel-btn' },
        {
          text: this.text('Select Terminal'),
          cssClass: 'select-btn',
          handler: () => void this.navigation.navigateForward('/settings/payment-management'),
        },
      ],
    });
  }
}
