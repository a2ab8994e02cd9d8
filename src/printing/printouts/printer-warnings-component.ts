import { Component, inject, linkedSignal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { closeOutline, printOutline } from 'ionicons/icons';
import { PaymentUnderWay } from '../../core/session/payment-under-way';
import { PrintoutSender, type PrinterWarning } from './printout-sender';

/**
 * Shows a warning for each printer that has failed. Each warning lists the orders and reports that weren't printed. The
 * warnings appear below the page, so that the cashier can continue to sell. During a payment, the warnings don't
 * change, so that the page doesn't move under the cashier's finger.
 */
@Component({
  selector: 'app-printer-warnings',
  templateUrl: './printer-warnings-component.html',
  styleUrl: './printer-warnings-component.css',
  host: { role: 'status', 'data-buttons': '' },
  imports: [IonButton, IonIcon, IonSpinner, TranslatePipe],
})
export class PrinterWarningsComponent {
  protected readonly printouts = inject(PrintoutSender);
  private readonly payment = inject(PaymentUnderWay);

  protected readonly icons = { close: closeOutline, printer: printOutline };

  readonly warnings = linkedSignal<
    { readonly now: readonly PrinterWarning[]; readonly isPaying: boolean },
    readonly PrinterWarning[]
  >({
    source: () => ({ now: this.printouts.warnings(), isPaying: this.payment.isUnderWay() }),
    computation: ({ now, isPaying }, before) => (isPaying ? (before?.value ?? []) : now),
  });
}
