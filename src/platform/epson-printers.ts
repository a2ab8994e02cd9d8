import { inject } from '@angular/core';
import { Simulator } from './simulator';

export abstract class EpsonPrinters {
  /** The addresses of the printers that answer within `ms` milliseconds. */
  abstract discover(ms: number): Promise<ReadonlySet<string>>;
}

interface EpsonBridge {
  startDiscover(
    found: (printer: { readonly target: string }) => void,
    failed: (error: unknown) => void,
  ): void;
}

/** The app's own bridge to the printer maker's kit, which only phones and tablets have. */
export class NativeEpsonPrinters extends EpsonPrinters {
  async discover(ms: number): Promise<ReadonlySet<string>> {
    const targets = new Set<string>();
    const { epos2: bridge } = globalThis as { epos2?: EpsonBridge };
    bridge?.startDiscover(
      ({ target }) => targets.add(target),
      (error) => console.warn('Epson printers can’t be looked for.', error),
    );
    await new Promise((resolve) => setTimeout(resolve, ms));
    return targets;
  }
}

export class LocalEpsonPrinters extends EpsonPrinters {
  private readonly simulator = inject(Simulator);

  async discover(ms: number): Promise<ReadonlySet<string>> {
    await new Promise((resolve) => setTimeout(resolve, ms));
    return new Set(this.simulator.state.epsonPrinters);
  }
}
