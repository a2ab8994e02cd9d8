import { Service } from '@angular/core';

/**
 * Knows whether a scanner may be in the middle of a code. Wait for the rest of the code before the cart is paid or
 * replaced.
 */
@Service()
export class ScanUnderWay {
  private current: PromiseWithResolvers<void> | undefined;

  begin(): void {
    this.current ??= Promise.withResolvers();
  }

  end(): void {
    this.current?.resolve();
    this.current = undefined;
  }

  /** Resolves at once if no code is being scanned, otherwise after a moment. */
  async whenOver(): Promise<void> {
    await this.current?.promise;
  }
}
