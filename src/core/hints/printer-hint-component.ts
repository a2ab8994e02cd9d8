/*
 * Shows a short text about the printer button, and records its own display in the local storage.
 * `HintService.explainPrinters()` opens it in a popover without reading that record, so whoever
 * calls that method has to check it first.
 */
import { Component, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { LocalKey } from '../storage/storage-keys';
import { StorageService } from '../storage/storage-service';

/** Explains that several printers can be connected. This hint is shown only once per device. */
@Component({
  selector: 'app-printer-hint',
  template: `
    <h2>{{ 'Multiple Printers' | translate }}</h2>
    <p>{{ 'Here you can control the printers connected to your device' | translate }}</p>
  `,
  styles: `
    :host {
      display: block;
      padding: var(--till-space-4);
    }
    h2 {
      margin: 0 0 var(--till-space-1);
      font-size: var(--till-text-lg);
      font-weight: 600;
    }
    p {
      margin: 0;
      color: var(--till-text-muted);
    }
  `,
  imports: [TranslatePipe],
})
export class PrinterHintComponent {
  /**
   * Creating the component is enough to set the record, however the hint is closed later.
   */
  constructor() {
    inject(StorageService).setItem(LocalKey.displayPrinterHint, true);
  }
}
