import { effect, inject, type Signal } from '@angular/core';
import { ModalController } from '@ionic/angular/modal-controller';
import { AlertService } from '../../core/messages/alert-service';
import { closeAll } from '../../core/messages/close-all';
import { PaymentUnderWay } from '../../core/session/payment-under-way';
import { AuthService } from '../../sign-in/auth-service';
import { OtherTabs } from '../../sign-in/other-tabs';

/**
 * Handles the end of a sign-in. If the user signs out in an alert, calls `logout`. If the sign-in has ended in another
 * tab, restarts the app in this tab, too. In all cases, closes the dialogs that are still open.
 */
export function followSignOuts(isPastSignIn: Signal<boolean>): void {
  const auth = inject(AuthService);
  const payment = inject(PaymentUnderWay);
  const modals = inject(ModalController);

  inject(AlertService).logoutRequested.subscribe(() => void auth.logout());
  // The other tab has already cleared the storage that all tabs share. Restart the app to clear the data that this tab
  // has in memory.
  inject(OtherTabs).signInEnded.subscribe(() => void payment.whenOver().then(() => location.replace('/')));
  effect(() => {
    // The page below the open dialogs has been closed, so close the dialogs, too.
    if (!isPastSignIn()) void closeAll(modals);
  });
}
