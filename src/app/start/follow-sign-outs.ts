import { effect, inject, type Signal } from '@angular/core';
import { ModalController } from '@ionic/angular/modal-controller';
import { AlertService } from '../../core/messages/alert-service';
import { closeAll } from '../../core/messages/close-all';
import { PaymentUnderWay } from '../../core/session/payment-under-way';
import { AuthService } from '../../sign-in/auth-service';
import { OtherTabs } from '../../sign-in/other-tabs';

/**
 * Reacts to the end of a sign-in. Signs the user out after a tap on the sign-out button of an alert. Restarts the app
 * if the sign-in has ended in another tab. Closes the open dialogs in both cases.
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
