import { inject, Service } from '@angular/core';
import { PrinterService } from '../printing/printer-service';
import { SavedPrinters } from '../printing/saved/saved-printers';

/** Keeps the list of saved printers in step with the cables. */
@Service()
export class UsbPrinterWatch {
  private readonly printers = inject(PrinterService);
  private readonly saved = inject(SavedPrinters);

  start(): void {
    this.printers.checkPrinterConnect().subscribe((event) => this.saved.attached(event));
    this.printers.checkPrinterDisconnect().subscribe((event) => this.saved.detached(event));
  }
}
