import { Service } from '@angular/core';

/** Whether something is half typed that may be a code. Whoever takes the cart away waits for the rest of it. */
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

  /** Settles at once while there is none, and soon otherwise. */
  async whenOver(): Promise<void> {
    await this.current?.promise;
  }
}
