import { registerPlugin } from '@capacitor/core';

/** Follows a job on its way, to tell a slow printer from a dead one. */
export interface JobWatch {
  /** The printer has answered or taken something. */
  moved(): void;
  /** Once aborted, nothing more is sent. */
  readonly stop: AbortSignal;
}

/** Nothing of the job has left the device. */
export class PrinterUnreachableError extends Error {
  override readonly name = 'PrinterUnreachableError';
}

/** Receipt printers in the shop's own network, which needs no internet. */
export abstract class NetworkPrinters {
  /** Settles once the printer has taken the whole job. The connection is closed then, whatever happened. */
  abstract send(address: string, job: Uint8Array<ArrayBuffer>, watch: JobWatch): Promise<void>;
}

interface TcpSocketPlugin {
  open(printer: { host: string; port: string }): Promise<{ id: string }>;
  /** Bytes in base64; settles when they are sent. */
  write(part: { id: string; data: string }): Promise<void>;
  shutdownWrite(socket: { id: string }): Promise<void>;
  close(socket: { id: string }): Promise<void>;
}

const PORT = '9100';
/** A printer takes this much in a moment, so that one that works is always seen to. */
const PART_BYTES = 4_096;

/** Over the app's own plugin `TcpSocket`. */
export class NativeNetworkPrinters extends NetworkPrinters {
  private readonly plugin = registerPlugin<TcpSocketPlugin>('TcpSocket');

  async send(address: string, job: Uint8Array<ArrayBuffer>, watch: JobWatch): Promise<void> {
    const { stop } = watch;
    const opening = this.plugin.open({ host: address, port: PORT });
    const close = () => void opening.then((socket) => this.plugin.close(socket)).catch(() => undefined);
    stop.addEventListener('abort', close);
    try {
      const { id } = await opening.catch((error: unknown) => {
        throw new PrinterUnreachableError(address, { cause: error });
      });
      for (let at = 0; at < job.length; at += PART_BYTES) {
        stop.throwIfAborted();
        watch.moved();
        await this.plugin.write({
          id,
          data: btoa(String.fromCharCode(...job.subarray(at, at + PART_BYTES))),
        });
      }
      await this.plugin.shutdownWrite({ id });
    } finally {
      stop.removeEventListener('abort', close);
      close();
    }
  }
}

/** The local back end plays the printers of the shop. */
export class LocalNetworkPrinters extends NetworkPrinters {
  constructor(private readonly backEnd = '') {
    super();
  }

  async send(address: string, job: Uint8Array<ArrayBuffer>, watch: JobWatch): Promise<void> {
    const printer = `${this.backEnd}/printers/${encodeURIComponent(address)}`;
    const opened = await fetch(`${printer}/connection`, { method: 'POST', signal: watch.stop }).catch(
      (error: unknown) => {
        throw new PrinterUnreachableError(address, { cause: error });
      },
    );
    if (!opened.ok) throw new PrinterUnreachableError(address);
    watch.moved();
    const taken = await fetch(`${printer}/jobs`, { method: 'POST', body: job, signal: watch.stop });
    if (!taken.ok) throw new Error(`The printer answered ${taken.status}.`);
  }
}
