/*
 * Closes with a result that tells the opener what the cashier chose: "Done" and "Reverse" both set
 * `dismissed`, and only "Reverse" adds `action`. The dialog doesn't reverse the payment itself,
 * but leaves that to the code that receives the result. `receiptType` selects the texts and
 * decides whether the countdown and the "Reverse" button appear. The countdown starts when the
 * component is created and also runs for refunds, where it isn't shown. Printing doesn't close the
 * dialog, so the cashier can print again.
 */
import { Component, computed, DestroyRef, inject, input, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { checkmarkCircle, receiptOutline } from 'ionicons/icons';
import { OverlayFrameComponent } from '../../../components/overlays/overlay-frame-component';
import { OverlayRef } from '../../../components/overlays/overlay-ref';
import { PrintService } from '../../../printing/print-service';

const REVERSIBLE_SECONDS = 60;

/**
 * Shows that a card payment or a refund was successful, and lets the cashier print the receipt of the card terminal.
 */
@Component({
  selector: 'app-print-receipt',
  template: `
    <app-overlay-frame [heading]="(isPurchase() ? 'Return' : 'Refund') | translate">
      <ion-icon class="done" [icon]="icons.done" aria-hidden="true" />
      <h3>{{ 'Successfully' | translate }}</h3>
      <p>{{ (isPurchase() ? 'Your order has been paid' : 'Your refund has been paid') | translate }}</p>
      @if (isPurchase()) {
        <p>
          {{ 'You have' | translate }} <bdi class="amount">{{ timeLeft() }}</bdi>
          {{ 'seconds to' | translate }}
          <button type="button" (click)="reverse()">{{ 'Reverse' | translate }}</button>
          {{ 'transaction' | translate }}
        </p>
      }
      <ion-button mainAction id="print-refund" fill="outline" size="large" (click)="printReceipt()">
        <ion-icon slot="start" [icon]="icons.receipt" aria-hidden="true" />
        {{ 'Print' | translate }}
      </ion-button>
      <ion-button mainAction id="refund-done" size="large" (click)="dismiss()">
        {{ 'Done' | translate }}
      </ion-button>
    </app-overlay-frame>
  `,
  styles: `
    app-overlay-frame {
      text-align: center;
    }
    .done {
      color: var(--till-success);
      font-size: 4rem;
    }
    h3,
    p {
      margin: 0 0 var(--till-space-3);
    }
    button {
      min-block-size: var(--till-touch);
      border: 0;
      background: none;
      color: var(--till-accent-strong);
      font: inherit;
      text-decoration: underline;
    }
    ion-button {
      flex: 1;
    }
  `,
  imports: [IonButton, IonIcon, OverlayFrameComponent, TranslatePipe],
})
export class PrintReceiptModal {
  readonly overlay =
    inject<OverlayRef<{ readonly dismissed: true; readonly action?: 'reverse' }>>(OverlayRef);
  private readonly printing = inject(PrintService);

  protected readonly icons = { done: checkmarkCircle, receipt: receiptOutline };

  /** The receipt of the card terminal as HTML. */
  readonly receipt = input('');
  readonly receiptType = input.required<'refund' | 'purchase'>();
  readonly isPurchase = computed(() => this.receiptType() === 'purchase');

  readonly currentTimeTracker = signal(REVERSIBLE_SECONDS);
  /**
   * The minutes are fixed text and only the seconds are padded, so 9 seconds left gives "00:09".
   */
  readonly timeLeft = computed(() => `00:${String(this.currentTimeTracker()).padStart(2, '0')}`);

  constructor() {
    // Each tick takes off one second. `Math.max` holds the value at 0, because the interval itself
    // keeps running until the dialog is destroyed.
    const timer = setInterval(
      () => this.currentTimeTracker.update((seconds) => Math.max(0, seconds - 1)),
      1_000,
    );
    // Without this, the interval would go on after the dialog has closed and keep the component in
    // memory.
    inject(DestroyRef).onDestroy(() => clearInterval(timer));
  }

  printReceipt(): void {
    // `receipt` is optional and empty by default. A tap on "Print" then does nothing.
    if (!this.receipt()) return;
    // Printing isn't awaited. A failure is caught and logged here, so it neither closes the dialog
    // nor becomes an unhandled rejection.
    this.printing
      .print(this.receipt())
      .catch((error: unknown) => console.warn('The card terminal’s receipt could not be printed.', error));
  }

  dismiss(): void {
    void this.overlay.close({ dismissed: true });
  }

  reverse(): void {
    void this.overlay.close({ dismissed: true, action: 'reverse' });
  }
}
