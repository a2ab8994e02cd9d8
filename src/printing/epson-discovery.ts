import { inject, Service, type Signal, signal } from '@angular/core';
import { type EposDeviceInfo, EpsonPrinters } from '../platform/printers/epson-printers';
import { withStallTimeout } from './outputs/standstill';

const USUAL_MS = 25_000;
const STOP_LIMIT_MS = 5_000;

export interface DiscoveryRun {
  readonly found: Signal<readonly EposDeviceInfo[]>;
  readonly isRunning: Signal<boolean>;
  /**
   * Resolves to `true` if the search ran until its time limit. Resolves to `false` if it failed or was stopped early,
   * for example by a newer search.
   */
  readonly ended: Promise<boolean>;
  stop(): void;
}

/** Searches for Epson printers on the network and over Bluetooth. Only one search runs at a time. */
@Service()
export class EpsonDiscovery {
  private readonly epson = inject(EpsonPrinters);

  private current: DiscoveryRun | undefined;
  /** Resolves when the previous search has stopped. Epson's SDK can't start another search before that. */
  private idle: Promise<unknown> = Promise.resolve();

  start(ms = USUAL_MS): DiscoveryRun {
    this.current?.stop();
    const found = signal<readonly EposDeviceInfo[]>([]);
    const isRunning = signal(true);
    const ended = Promise.withResolvers<boolean>();
    let timer: ReturnType<typeof setTimeout> | undefined;
    const end = (isWhole: boolean) => {
      if (!isRunning()) return;
      clearTimeout(timer);
      isRunning.set(false);
      ended.resolve(isWhole);
      this.idle = this.idle
        .then(() => withStallTimeout(STOP_LIMIT_MS, () => this.epson.stopDiscover()))
        .catch((error: unknown) => console.warn('The search for Epson printers did not stop.', error));
    };

    void this.idle.then(() => {
      if (!isRunning()) return;
      timer = setTimeout(() => end(true), ms);
      this.epson.startDiscover(
        (printer) => {
          const isNew = found().every(({ target }) => target !== printer.target);
          if (isRunning() && isNew) found.update((printers) => [...printers, printer]);
        },
        (error) => {
          console.warn('The search for Epson printers failed.', error);
          end(false);
        },
      );
    });
    return (this.current = { found, isRunning, ended: ended.promise, stop: () => end(false) });
  }

  /** Lets the user of an iPhone pair a new Bluetooth printer, so that the next search finds it. */
  async pairNewPrinter(): Promise<void> {
    try {
      await this.epson.connectPrinter('findBluetooth');
    } catch (error) {
      console.warn('No new Bluetooth printer was paired.', error);
    }
  }
}
