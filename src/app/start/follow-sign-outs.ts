import { effect, inject, type Signal } from '@angular/core';
import { ModalController } from '@ionic/angular/modal-controller';
import { AlertService } from '../../core/messages/alert-service';
import { closeAll } from '../../core/messages/close-all';
import { PaymentUnderWay } from '../../core/session/payment-under-way';
import { AuthService } from '../../sign-in/auth-service';
import { OtherTabs } from '../../sign-in/other-tabs';

/** Restarts the app after a sign-out in another tab, and closes all dialogs when the sign-in page opens. */
export function followSignOuts(isPastSignIn: Signal<boolean>): void {
  const auth = inject(AuthService);
  const payment = inject(PaymentUnderWay);
  const modals = inject(ModalController);

  // Closing an alert with `closeMode: 'logoutOnCancel'` signs the user out.
  inject(AlertService).logoutRequested.subscribe(() => void auth.logout());
  // The user has signed out in another tab. Restart the app, because it still has this user's data in memory.
  inject(OtherTabs).signInEnded.subscribe(() => void payment.whenOver().then(() => location.replace('/')));
  effect(() => {
    // When the sign-in page opens, close the dialogs that the previous page has left open.
    if (!isPastSignIn()) void closeAll(modals);
  });
}
