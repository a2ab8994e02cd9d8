import { registerPlugin } from '@capacitor/core';

/** Reports the progress of a print job, so that the caller can tell a slow printer from one that doesn't work. */
export interface JobProgress {
  /** Called each time the printer has answered or has received a part of the job. */
  onProgress(): void;
  /** When this signal is aborted, nothing more is sent to the printer. */
  readonly stop: AbortSignal;
}

/** The printer couldn't be reached, so no part of the job was sent. */
export class PrinterUnreachableError extends Error {
  override readonly name = 'PrinterUnreachableError';
}

/** Receipt printers in the shop's own network. They also work without internet access. */
export abstract class NetworkPrinters {
  /**
   * Sends a job to a printer. Resolves when the printer has received the whole job. The connection is closed
   * afterwards, even if the job has failed.
   */
  abstract send(address: string, job: Uint8Array<ArrayBuffer>, watch: JobProgress): Promise<void>;
}

interface TcpSocketPlugin {
  open(printer: { host: string; port: string }): Promise<{ id: string }>;
  /** Sends bytes that are encoded in base64. Resolves when they have been sent. */
  write(part: { id: string; data: string }): Promise<void>;
  shutdownWrite(socket: { id: string }): Promise<void>;
  close(socket: { id: string }): Promise<void>;
}

const PORT = '9100';
/**
 * The number of bytes that are sent at once. A working printer receives them in a moment, so it always shows progress.
 */
const PART_BYTES = 4_096;

/** Uses the app's own plugin `TcpSocket`. */
export class NativeNetworkPrinters extends NetworkPrinters {
  private readonly plugin = registerPlugin<TcpSocketPlugin>('TcpSocket');

  async send(address: string, job: Uint8Array<ArrayBuffer>, watch: JobProgress): Promise<void> {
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
        watch.onProgress();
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

/** Sends print jobs to the local back end, which simulates the network printers of the shop. */
export class LocalNetworkPrinters extends NetworkPrinters {
  constructor(private readonly backEnd = '') {
    super();
  }

  async send(address: string, job: Uint8Array<ArrayBuffer>, watch: JobProgress): Promise<void> {
    const printer = `${this.backEnd}/printers/${encodeURIComponent(address)}`;
    const opened = await fetch(`${printer}/connection`, { method: 'POST', signal: watch.stop }).catch(
      (error: unknown) => {
        throw new PrinterUnreachableError(address, { cause: error });
      },
    );
    if (!opened.ok) throw new PrinterUnreachableError(address);
    watch.onProgress();
    const taken = await fetch(`${printer}/jobs`, { method: 'POST', body: job, signal: watch.stop });
    if (!taken.ok) throw new Error(`The printer answered ${taken.status}.`);
  }
}
