import { Component, inject, linkedSignal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { closeOutline, printOutline } from 'ionicons/icons';
import { PaymentUnderWay } from '../../core/session/payment-under-way';
import { PrinterPapers, type PrinterTrouble } from './printer-papers';

/**
 * Shows warnings about printers that have failed, with the documents that they haven't printed. The warnings stand
 * below the page, so that the cashier can continue to sell. They don't change while a customer pays.
 */
@Component({
  selector: 'app-unprinted-papers',
  templateUrl: './unprinted-papers-component.html',
  styleUrl: './unprinted-papers-component.css',
  host: { role: 'status', 'data-buttons': '' },
  imports: [IonButton, IonIcon, IonSpinner, TranslatePipe],
})
export class UnprintedPapersComponent {
  protected readonly papers = inject(PrinterPapers);
  private readonly payment = inject(PaymentUnderWay);

  protected readonly icons = { close: closeOutline, printer: printOutline };

  readonly troubles = linkedSignal<
    { readonly now: readonly PrinterTrouble[]; readonly isPaying: boolean },
    readonly PrinterTrouble[]
  >({
    source: () => ({ now: this.papers.troubles(), isPaying: this.payment.isUnderWay() }),
    computation: ({ now, isPaying }, before) => (isPaying ? (before?.value ?? []) : now),
  });
}
