/*
 * Renders a saved printer as its translated connection type and its place, which follows the
 * required `printer` input. The `bdi` element keeps the place readable inside right-to-left text.
 */
import { Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { PrinterConnectionType } from '../../core/app-constants';
import type { SavedPrinter } from '../saved/saved-printer';

/** Shows the connection type and the address of a printer, for example "Ethernet: 192.168.1.50". */
@Component({
  selector: 'app-printer-connection',
  template: '{{ printer().connectionType ?? "" | translate }}: <bdi>{{ place() }}</bdi>',
  styles: `
    :host {
      color: var(--till-text-muted);
      font-size: var(--till-text-sm);
      overflow-wrap: anywhere;
    }
  `,
  imports: [TranslatePipe],
})
export class PrinterConnectionComponent {
  readonly printer = input.required<SavedPrinter>();
  /**
   * A USB printer has no network address, so its product ID is shown, such as 22339. Others show
   * `printerAddress`.
   */
  protected readonly place = computed(() => {
    const { connectionType, pid, printerAddress } = this.printer();
    return connectionType === PrinterConnectionType.USB ? pid : printerAddress;
  });
}
