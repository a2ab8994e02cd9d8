import { inject } from '@angular/core';
import { BehaviorSubject } from 'rxjs';
import { HintService } from '../hints/hint-service';
import { CardTerminalService } from '../terminal/card-terminal-service';

/** The functions of `CommonService` that the app itself doesn't call. */
export abstract class SpareCommonNames {
  protected readonly hints = inject(HintService);
  protected readonly terminal = inject(CardTerminalService);

  /** Emits `true` when the whole cart gets a discount, so that subscribers can remove the discounts of single lines. */
  readonly setGeneralDiscount = new BehaviorSubject(false);

  checkOfflineInfo(): Promise<void> {
    return this.hints.explainOfflineMode();
  }

  get isNfcAvailable(): boolean {
    return this.terminal.hasNfc;
  }

  nfcEnable(): Promise<boolean> {
    return this.terminal.isNfcOn();
  }
}
