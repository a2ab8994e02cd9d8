import { inject } from '@angular/core';
import { registerPlugin } from '@capacitor/core';
import { Simulator } from '../simulator';

export abstract class Nfc {
  /**
   * Resolves if NFC is turned on, and rejects otherwise. The error message is "NO_NFC" if the device has no NFC, and
   * "NFC_DISABLED" if NFC is turned off.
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
