import { Component, inject, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';
import { OverlayFrameComponent } from '../../components/overlays/overlay-frame-component';
import { OverlayRef } from '../../components/overlays/overlay-ref';

/** Asks the cashier which receipt to print or share: the invoice, or the receipt of the card terminal. */
@Component({
  selector: 'app-print-option',
  template: `
    <app-overlay-frame [heading]="title()">
      <ion-button id="invoice-receipt" expand="block" size="large" (click)="overlay.close('invoice')">
        {{ 'Invoice Receipt' | translate }}
      </ion-button>
      <ion-button
        id="payment-receipt"
        expand="block"
        size="large"
        fill="outline"
        (click)="overlay.close('payment')"
      >
        {{ 'Payment Receipt' | translate }}
      </ion-button>
    </app-overlay-frame>
  `,
  styles: `
    #payment-receipt {
      margin-block-start: var(--till-space-3);
    }
  `,
  imports: [IonButton, OverlayFrameComponent, TranslatePipe],
})
export class PrintOptionComponent {
  readonly overlay = inject<OverlayRef<'invoice' | 'payment'>>(OverlayRef);
  /** The translated heading, not its translation key. */
  readonly title = input.required<string>();
}
