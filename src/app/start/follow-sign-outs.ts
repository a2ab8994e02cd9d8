import { effect, inject, type Signal } from '@angular/core';
import { ModalController } from '@ionic/angular/modal-controller';
import { AlertService } from '../../core/messages/alert-service';
import { closeAll } from '../../core/messages/close-all';
import { PaymentUnderWay } from '../../core/session/payment-under-way';
import { AuthService } from '../../sign-in/auth-service';
import { OtherTabs } from '../../sign-in/other-tabs';

/**
 * Signs out when the user chooses that in an alert, restarts the app when another tab has signed out, and closes the
 * dialogs that are open when the sign-in ends.
 */
export function followSignOuts(isPastSignIn: Signal<boolean>): void {
  const auth = inject(AuthService);
  const payment = inject(PaymentUnderWay);
  const modals = inject(ModalController);

  inject(AlertService).logoutRequested.subscribe(() => void auth.logout());
  // The other tab has already cleared the storage. The restart clears what this tab has in memory.
  inject(OtherTabs).signInEnded.subscribe(() => void payment.whenOver().then(() => location.replace('/')));
  effect(() => {
    // The page below an open dialog is gone, so close the dialog, too.
    if (!isPastSignIn()) void closeAll(modals);
  });
}
