import { inject } from '@angular/core';
import { BehaviorSubject } from 'rxjs';
import { HintService } from '../hints/hint-service';
import { CardTerminalService } from '../terminal/card-terminal-service';

/** What `CommonService` answers beyond the till's own questions. */
export abstract class SpareCommonNames {
  protected readonly hints = inject(HintService);
  protected readonly terminal = inject(CardTerminalService);

  /** A general discount was given: the list sell screen takes its lines' own discounts back. */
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
