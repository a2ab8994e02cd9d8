import { inject } from '@angular/core';
import { registerPlugin } from '@capacitor/core';
import { Simulator } from '../simulator';

export abstract class Nfc {
  /**
   * Resolves if NFC is turned on. Otherwise, rejects with an error whose message is "NO_NFC" if the device has no NFC,
   * "NFC_DISABLED" if NFC is turned off, or the text of another error.
   */
  abstract enabled(): Promise<void>;
}

export class NativeNfc extends Nfc {
  private readonly plugin = registerPlugin<{ enabled(): Promise<void> }>('NfcState');

  enabled(): Promise<void> {
    return this.plugin.enabled();
  }
}

export class LocalNfc extends Nfc {
  private readonly simulator = inject(Simulator);

  enabled(): Promise<void> {
    const { nfc } = this.simulator.state;
    if (nfc === 'on') return Promise.resolve();
    return Promise.reject(new Error(nfc === 'missing' ? 'NO_NFC' : 'NFC_DISABLED'));
  }
}
