/*
 * Turns the attach and detach callbacks of UsbPrinters into observables. Each subscription
 * registers a callback of its own, and neither stream completes by itself.
 */
import { inject, Service } from '@angular/core';
import { Observable } from 'rxjs';
import {
  type UsbPrinterAttached,
  type UsbPrinterDetached,
  UsbPrinters,
} from '../platform/printers/usb-printers';

/** Notifies subscribers when a USB printer is plugged in or unplugged. */
@Service()
export class PrinterService {
  private readonly printers = inject(UsbPrinters);

  checkPrinterConnect(): Observable<UsbPrinterAttached> {
    // RxJS takes the returned value as the teardown for unsubscribing, so the result of `onAttach`
    // has to stay the return value.
    return new Observable((subscriber) => this.printers.onAttach((event) => subscriber.next(event)));
  }

  checkPrinterDisconnect(): Observable<UsbPrinterDetached> {
    return new Observable((subscriber) => this.printers.onDetach((event) => subscriber.next(event)));
  }
}
