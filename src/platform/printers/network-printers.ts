import { registerPlugin } from '@capacitor/core';

/**
 * Lets the app follow the progress of a print job and stop the job. The app should stop a job only when there has been
 * no progress for a while, because a slow printer isn't necessarily broken.
 */
export interface JobProgress {
  /**
   * Called before each part of the print job is sent. The first call means that the printer has accepted the
   * connection.
   */
  onProgress(): void;
  /** When this signal is aborted, the rest of the print job isn't sent. */
  readonly stop: AbortSignal;
}

/**
 * Thrown if the printer couldn't be reached. The printer has received nothing, so the print job can be sent again
 * without printing anything twice.
 */
export class PrinterUnreachableError extends Error {
  override readonly name = 'PrinterUnreachableError';
}

/** Receipt printers in the shop's local network. They also work without internet access. */
export abstract class NetworkPrinters {
  /**
   * Sends a print job to a printer. Resolves when the printer has received the whole job. Closes the connection
   * afterwards, even if the job has failed.
   */
  abstract send(address: string, job: Uint8Array<ArrayBuffer>, watch: JobProgress): Promise<void>;
}

interface TcpSocketPlugin {
  open(printer: { host: string; port: string }): Promise<{ id: string }>;
  /** Sends a part of a print job. `data` contains the bytes in base64. Resolves when the bytes have been sent. */
  write(part: { id: string; data: string }): Promise<void>;
  shutdownWrite(socket: { id: string }): Promise<void>;
  close(socket: { id: string }): Promise<void>;
}

const PORT = '9100';
/**
 * A print job is sent in parts of this many bytes. A working printer receives such a small part quickly, so a long
 * pause means that the printer has a problem.
 */
const PART_BYTES = 4_096;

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

/** Sends print jobs to the local back end, which simulates the shop's network printers. */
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
    if (!taken.ok) throw new Error(`The printer answered with status ${taken.status}.`);
  }
}
