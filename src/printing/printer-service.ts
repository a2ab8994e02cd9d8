import { inject, Service } from '@angular/core';
import { Observable } from 'rxjs';
import {
  type UsbPrinterAttached,
  type UsbPrinterDetached,
  UsbPrinters,
} from '../platform/printers/usb-printers';

/** Reports when a USB printer is connected or disconnected. */
@Service()
export class PrinterService {
  private readonly printers = inject(UsbPrinters);

  checkPrinterConnect(): Observable<UsbPrinterAttached> {
    return new Observable((subscriber) => this.printers.onAttach((event) => subscriber.next(event)));
  }

  checkPrinterDisconnect(): Observable<UsbPrinterDetached> {
    return new Observable((subscriber) => this.printers.onDetach((event) => subscriber.next(event)));
  }
}
