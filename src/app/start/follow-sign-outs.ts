import { effect, inject, type Signal } from '@angular/core';
import { ModalController } from '@ionic/angular/modal-controller';
import { AlertService } from '../../core/messages/alert-service';
import { closeAll } from '../../core/messages/close-all';
import { PaymentUnderWay } from '../../core/session/payment-under-way';
import { AuthService } from '../../sign-in/auth-service';
import { OtherTabs } from '../../sign-in/other-tabs';

/**
 * Signs the user out when they close an alert that has `closeMode: 'logoutOnCancel'`. Restarts the app after a sign-out
 * in another tab. Closes all dialogs when the sign-in page opens.
 */
export function followSignOuts(isPastSignIn: Signal<boolean>): void {
  const auth = inject(AuthService);
  const payment = inject(PaymentUnderWay);
  const modals = inject(ModalController);

  inject(AlertService).logoutRequested.subscribe(() => void auth.logout());
  // Restart the app in this tab when the user signs out in another tab, or when a different user signs in there.
  // Otherwise, this tab would keep the previous user's data in memory. If a payment is in progress, wait until it is
  // over.
  inject(OtherTabs).signInEnded.subscribe(() => void payment.whenOver().then(() => location.replace('/')));
  effect(() => {
    // When the sign-in page opens, close the dialogs that the previous page has left open.
    if (!isPastSignIn()) void closeAll(modals);
  });
}
