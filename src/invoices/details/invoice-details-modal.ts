import { Component, computed, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { OverlayFrameComponent } from '../../components/overlays/overlay-frame-component';
import type { TerminalReceipt } from '../../core/back-end/api-service';
import { UsageEvents } from '../../core/session/usage-events';
import { injectText } from '../../core/text/inject-text';
import type { LegacyPosInvoice } from '../../receipts/record/legacy-pos-invoice';
import type { Register } from '../../registers/register-types';
import type { RebornInvoice } from '../reborn-invoice';
import { invoiceFacts } from './invoice-facts';

/** Shows the details of a past sale to a cashier who is returning products. */
@Component({
  selector: 'app-invoice-details',
  templateUrl: './invoice-details-modal.html',
  styleUrl: './invoice-details-modal.css',
  imports: [OverlayFrameComponent, TranslatePipe],
})
export class InvoiceDetailsModal {
  private readonly text = injectText();

  readonly invoiceData = input.required<LegacyPosInvoice | RebornInvoice>();
  /** The card terminal's receipt. Only set if the customer paid by card on a phone that works as a card terminal. */
  readonly transactionDetail = input<TerminalReceipt>();
  readonly sellRegister = input<Partial<Register>>();

  protected readonly facts = computed(() => invoiceFacts(this.invoiceData(), this.sellRegister()));

  constructor() {
    inject(UsageEvents).showScreen('InvoiceDetails');
  }

  protected translated(names: readonly string[]): string {
    return names.map((name) => this.text(name)).join(this.text(', '));
  }
}
