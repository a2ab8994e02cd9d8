import { inject, Service } from '@angular/core';
import { PrinterService } from '../../printing/printer-service';
import { SavedPrinters } from '../../printing/saved/saved-printers';

/** Adds a USB printer to the saved printers when it is plugged in, and marks it as failed while it is unplugged. */
@Service()
export class UsbPrinterWatch {
  private readonly printers = inject(PrinterService);
  private readonly saved = inject(SavedPrinters);

  start(): void {
    this.printers.checkPrinterConnect().subscribe((event) => this.saved.attached(event));
    this.printers.checkPrinterDisconnect().subscribe((event) => this.saved.detached(event));
  }
}
