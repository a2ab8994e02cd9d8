import { Component, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { OfflineModeComponent } from '../../components/offline-mode/offline-mode-component';
import { OverlayFrameComponent } from '../../components/overlays/overlay-frame-component';
import { MessageService } from '../../core/messages/message-service';
import type { PaymentDialog } from '../../payment/page/payment-dialog';
import { PaymentProgressComponent } from '../../payment/page/payment-progress-component';

/**
 * The heading and the layout that the dialogs for refunds and debt payments share. While a payment is running, the
 * frame shows the progress of the payment instead of the dialog's own content.
 */
@Component({
  selector: 'app-invoice-payment-frame',
  template: `
    <app-overlay-frame [heading]="heading()">
      <app-offline-mode />
      <div class="page">
        @if (dialog().openPayment(); as payment) {
          <app-payment-progress [payment]="payment" [dialog]="dialog()" />
        } @else {
          @if (dialog().refusal(); as refusal) {
            <p id="refusal" role="alert" dir="auto">{{ refusal | translate }}</p>
          }
          <ng-content />
        }
      </div>
      <ng-container ngProjectAs="[mainAction]">
        @if (!dialog().openPayment()) {
          <ng-content select="[mainAction]" />
        }
      </ng-container>
    </app-overlay-frame>
  `,
  styles: `
    :host {
      display: contents;
    }
    .page {
      max-inline-size: 44rem;
      margin-inline: auto;
    }
    #refusal {
      margin: 0 0 var(--till-space-3);
      padding: var(--till-space-3) var(--till-space-4);
      border-radius: var(--till-radius-sm);
      background: var(--till-danger-soft);
      color: var(--till-danger);
      font-weight: 600;
    }
  `,
  imports: [OfflineModeComponent, OverlayFrameComponent, PaymentProgressComponent, TranslatePipe],
})
export class InvoicePaymentFrame {
  /** The translated heading, not its translation key. */
  readonly heading = input.required<string>();
  readonly dialog = input.required<PaymentDialog<unknown, { readonly number?: string }>>();

  constructor() {
    // A reminder to finish a payment would cover the dialog's close button, although the cashier is already finishing
    // the payment here.
    void inject(MessageService).dismissErrors();
  }
}
