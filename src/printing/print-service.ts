import { inject, Service } from '@angular/core';
import { CardTerminalService } from '../core/card-terminal-service';
import { PaymentDevice } from '../platform/payment-device';
import { PrintScreen } from '../platform/print-screen';

/** Puts whole HTML documents on paper. */
@Service()
export class PrintService {
  private readonly terminals = inject(CardTerminalService);
  private readonly paymentDevice = inject(PaymentDevice);
  private readonly printScreen = inject(PrintScreen);

  private last: Promise<unknown> = Promise.resolve();

  /** One page after the other: a print screen shows one. */
  print(page: string): Promise<void> {
    const printed = this.last.then(() => this.putOnPaper(page));
    this.last = printed.catch(() => undefined);
    return printed;
  }

  /** On a payment device from its own slot, elsewhere on the device's print screen. */
  private async putOnPaper(page: string): Promise<void> {
    await this.terminals.lookForPaymentDevice();
    if (this.terminals.isPaymentDevice) {
      await this.paymentDevice.printOnSurepay({ content: page, type: 'surepay' });
    } else {
      await this.printScreen.open(page);
    }
  }
}
