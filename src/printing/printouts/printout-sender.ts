import { computed, inject, Service, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { filter, map, startWith } from 'rxjs';
import { SessionEvents } from '../../core/session/session-events';
import { parseJson } from '../../core/storage/parse-json';
import { LocalKey } from '../../core/storage/storage-keys';
import { StorageService } from '../../core/storage/storage-service';
import { injectText } from '../../core/text/inject-text';
import { PaymentDevice } from '../../platform/device/payment-device';
import { PrinterUnreachableError } from '../../platform/printers/network-printers';
import { DrawnPages } from '../outputs/drawn-pages';
import { EpsonOutput } from '../outputs/epson-output';
import { NetworkOutput } from '../outputs/network-output';
import { PrintDialogOutput } from '../outputs/print-dialog-output';
import type { PrintJob } from '../print-plan';
import { isEpsonPrinter, nameOf } from '../saved/saved-printer';
import { SavedPrinters } from '../saved/saved-printers';
import {
  idOf,
  isOutdated,
  type Printout,
  type PrintOrder,
  placeToPrintAgain,
  type PlannedPrintout,
  type PrintPlace,
  type StoredPrintout,
} from './printout';

export interface PrinterWarning {
  readonly key: string;
  readonly name: string;
  readonly orderNumbers: readonly string[];
  /** The titles of the unprinted documents that have no order number, such as reports. */
  readonly titles: readonly string[];
  /**
   * The documents that may have been printed although the printer has reported an error, for example "order 51 ticket".
   * The cashier has to check whether they were printed.
   */
  readonly doubtful: readonly string[];
  readonly isPrinting: boolean;
  /** How many times the cashier has tried to print these documents again without success. */
  readonly failedRetries: number;
  /**
   * Whether the documents in this warning have no suitable printer, for example because the user has removed the
   * printer. `false` if at least one of the documents can still be printed.
   */
  readonly isWithoutPrinter: boolean;
}

/**
 * Sends documents to their printers. Each printer gets its documents in the order in which they were added, and doesn't
 * wait for other printers. If a printer fails, the cashier sees a warning. The printer's documents are then kept until
 * the cashier prints them again or dismisses the warning.
 */
@Service()
export class PrintoutSender {
  private readonly network = inject(NetworkOutput);
  private readonly epson = inject(EpsonOutput);
  private readonly screen = inject(PrintDialogOutput);
  private readonly paymentDevice = inject(PaymentDevice);
  private readonly pages = inject(DrawnPages);
  private readonly saved = inject(SavedPrinters);
  private readonly storage = inject(StorageService);
  private readonly text = injectText();

  private readonly merchant = toSignal(
    this.storage.changed.pipe(
      startWith(LocalKey.userSchema),
      filter((key) => key === LocalKey.userSchema),
      map((key) => parseJson<string>(this.storage.getItem(key))),
    ),
    { requireSync: true },
  );

  /**
   * All documents that belong to an unfinished print request (`PrintOrder`), both printed and unprinted. The printed
   * ones are needed if another copy of the same document fails: the app then moves this copy to a printer that hasn't
   * printed the document yet.
   */
  private readonly printouts = signal<readonly Printout[]>([]);
  private readonly byOrder = computed(() => Map.groupBy(this.printouts(), ({ order }) => order));
  /**
   * For each printer, a promise that resolves when the printer has no more documents to print, or when printing has
   * failed.
   */
  private readonly lastJobs = new Map<string, Promise<void>>();

  private readonly reported = computed(() =>
    this.printouts().filter(
      ({ failures, state, merchant }) => failures > 0 && state !== 'over' && merchant === this.merchant(),
    ),
  );
  readonly warnings = computed(() =>
    [...Map.groupBy(this.reported(), ({ place }) => idOf(place))].map(([key, printouts]) =>
      this.warningOf(key, printouts),
    ),
  );

  constructor() {
    // When the user signs out, documents that are still waiting for their printer are printed anyway. Failed receipts
    // are dropped, because the customers have left. Failed kitchen tickets and reports are kept for the next cashier.
    inject(SessionEvents).signedOut.subscribe(() => {
      const isNeeded = ({ order, job }: Printout) => order.neverExpires || job.isForKitchen;
      this.markDone(
        this.printouts().filter((printout) => printout.state === 'stopped' && !isNeeded(printout)),
      );
    });
  }

  /**
   * Saves the documents and starts to print them. Documents can go to a printer, to the device's print dialog, or to a
   * payment device with a built-in printer. This method waits until the print dialog and the payment device have
   * received their documents, but it doesn't wait for the printers.
   *
   * The print dialog and the payment device get each document as an HTML page. If one of these pages can't be created,
   * the promise rejects and nothing is printed.
   */
  async print(order: PrintOrder, planned: readonly PlannedPrintout[]): Promise<void> {
    const forDevice = planned.filter(({ place }) => typeof place === 'string');
    // Create all pages now, because they need data of the signed-in merchant. The user may sign out before the pages
    // are printed.
    const written = Promise.all(forDevice.map(({ job }) => this.pages.pageOf(job)));
    for (const { place, job } of planned) if (typeof place !== 'string') void this.pages.pictureOf(job);
    await written;

    const printouts = this.add(
      order,
      planned.map((printout) => ({ ...printout, state: 'waiting', isDoubtful: false, failures: 0 })),
    );
    await this.remember([order]);
    this.startPrinting(printouts);
    await Promise.all(forDevice.map(async ({ place }) => this.lastJobs.get(idOf(place))));
  }

  /**
   * Resumes an order whose printing was interrupted because the app was closed. If a document was being printed at that
   * moment, the printer may have finished it. So the cashier decides whether to print the document again.
   */
  restore(order: PrintOrder, remembered: readonly StoredPrintout[]): void {
    const printouts = remembered.map((printout): StoredPrintout => {
      const { state, failures, isDoubtful } = printout;
      if (state === 'over' || (state === 'waiting' && failures === 0)) return printout;
      return {
        ...printout,
        state: 'stopped',
        isDoubtful: isDoubtful || state === 'underWay',
        failures: Math.max(failures, 1),
      };
    });
    this.startPrinting(this.add(order, printouts));
  }

  /**
   * Tries again to print all documents that the printer with this `key` has failed to print. Does nothing while these
   * documents are already being printed again.
   */
  printAgain(key: string): void {
    const stopped = this.reported().filter(({ place, state }) => state === 'stopped' && idOf(place) === key);
    // Choose a printer for every failed copy first, and only then move the copies, so that all copies of a document end
    // up on the same printer. `placeFor` never chooses a new printer that already has a copy. So if the first copy were
    // moved at once, the second copy would go to a different printer.
    const places = new Map(stopped.map((printout) => [printout.id, this.placeFor(printout)]));
    void this.change(stopped, ({ id, failures }) => {
      const place = places.get(id);
      return place ? { place, state: 'waiting' } : { failures: failures + 1 };
    });
    this.startPrinting(this.printouts().filter(({ id }) => places.get(id)));
  }

  /** Drops the failed documents of the printer with this `key`, because the cashier has dismissed the warning. */
  close(key: string): void {
    this.markDone(this.reported().filter(({ place }) => idOf(place) === key));
  }

  /** Drops the failed documents that are too old to be useful, such as the receipt of a customer who left hours ago. */
  closeOutdated(): void {
    this.markDone(this.printouts().filter(({ state, order }) => state === 'stopped' && isOutdated(order)));
  }

  /**
   * Removes a print order from this tab, so that another tab can take it over. If a document of the order is still
   * being printed or waiting for its printer, keeps the order and returns `false`.
   */
  releaseOrder(order: PrintOrder): boolean {
    const printouts = this.printoutsOf(order);
    const isAtRest = printouts.every(({ state }) => state === 'stopped' || state === 'over');
    if (printouts.length === 0 || !isAtRest) return false;
    this.printouts.update((all) => all.filter((printout) => printout.order !== order));
    return true;
  }

  private printoutsOf(order: PrintOrder): readonly Printout[] {
    return this.byOrder().get(order) ?? [];
  }

  private add(order: PrintOrder, remembered: readonly StoredPrintout[]): readonly Printout[] {
    const merchant = order.merchant ?? this.merchant();
    const printouts = remembered.map((printout) => ({
      ...printout,
      id: crypto.randomUUID(),
      order,
      merchant,
    }));
    this.printouts.update((others) => [...others, ...printouts]);
    return printouts;
  }

  private startPrinting(printouts: readonly Printout[]): void {
    for (const key of new Set(printouts.map(({ place }) => idOf(place)))) {
      const before = this.lastJobs.get(key) ?? Promise.resolve();
      this.lastJobs.set(
        key,
        before.then(() => this.printWaiting(key)),
      );
    }
  }

  /**
   * Prints all documents that are waiting for the printer with this `key`. If a document fails, the remaining documents
   * aren't printed until the cashier tries again.
   */
  private async printWaiting(key: string): Promise<void> {
    try {
      for (let printout = this.nextFor(key); printout; printout = this.nextFor(key))
        await this.printOrderFrom(printout);
    } catch (error) {
      this.stop(key, error);
    }
  }

  private nextFor(key: string): Printout | undefined {
    return this.printouts().find(({ place, state }) => state === 'waiting' && idOf(place) === key);
  }

  /**
   * Returns whether the document still has to be printed. Check this right before printing: the cashier can cancel a
   * failed document by dismissing its warning, even while the app is already trying to print it again.
   */
  private isWaiting({ id }: Printout): boolean {
    return this.printouts().some((printout) => printout.id === id && printout.state === 'waiting');
  }

  /** Prints this document and all other documents of the same order that are waiting for the same printer. */
  private printOrderFrom(printout: Printout): Promise<void> {
    const { place, order, failures } = printout;
    if (place === 'payment device') {
      return this.printOnPaymentDevice(
        printout,
        this.contentsOf(printout, (job) => this.pages.pageOf(job)),
      );
    }
    if (place === 'print screen') {
      const pages = this.contentsOf(printout, async (job) => {
        await order.mayOpenDialog;
        return this.pages.pageOf(job);
      });
      return this.screen.openAll(pages);
    }
    const pictures = this.contentsOf(printout, (job) => this.pages.pictureOf(job));
    return isEpsonPrinter(place)
      ? this.epson.printPictures(place, pictures, failures > 0)
      : this.network.printPictures(place, pictures);
  }

  /**
   * Yields the content of each document that `printOrderFrom` has to print: an HTML page or a picture. The caller asks
   * for the next document only after it has printed the previous one. So when the code after `yield` runs, the document
   * has been printed and can be marked as done.
   */
  private async *contentsOf<Content>(
    first: Printout,
    prepare: (job: PrintJob) => Promise<Content | undefined>,
  ): AsyncGenerator<Content> {
    const key = idOf(first.place);
    for (
      let printout: Printout | undefined = first;
      printout?.order === first.order;
      printout = this.nextFor(key)
    ) {
      const content = await prepare(printout.job);
      if (!this.isWaiting(printout)) continue;
      if (content === undefined) {
        this.moveToPrintDialog(printout);
        continue;
      }
      await this.change([printout], () => ({ state: 'underWay' }));
      yield content;
      this.markDone([printout]);
    }
  }

  /**
   * Moves a document to the device's print dialog, because the document can't be converted into a picture, and the app
   * can send only pictures directly to a printer. The dialog opens only once for all copies of the document, because
   * the user can choose the number of copies there.
   */
  private moveToPrintDialog({ order, job }: Printout): void {
    const copies = this.printouts().filter(
      (printout) => printout.order === order && printout.job === job && printout.state === 'waiting',
    );
    const first = copies[0]?.id;
    void this.change(copies, ({ id }) => (id === first ? { place: 'print screen' } : { state: 'over' }));
    this.startPrinting(this.printouts().filter(({ id }) => id === first));
  }

  /**
   * Prints on the payment device. Doesn't wait for the result, because the device may never report one, even if it has
   * printed the document.
   */
  private async printOnPaymentDevice(printout: Printout, pages: AsyncIterable<string>): Promise<void> {
    for await (const content of pages) {
      this.paymentDevice.printOnSurepay({ content, type: 'surepay' }).catch((error: unknown) => {
        console.error('The payment device could not print.', error);
        // Show a warning that printing failed after all. The document's own entry is already marked as done, so add a
        // new entry that is marked as failed.
        const again = { ...printout, id: crypto.randomUUID(), failures: printout.failures + 1 };
        this.printouts.update((printouts) => [
          ...printouts,
          { ...again, state: 'stopped', isDoubtful: true },
        ]);
        void this.remember([printout.order]);
      });
    }
  }

  /**
   * Marks all unfinished documents of a printer as failed, so that the cashier sees one warning instead of one for each
   * document. Called after the printer has failed to print. `key` identifies the printer.
   */
  private stop(key: string, error: unknown): void {
    const mayBeOut = !(error instanceof PrinterUnreachableError);
    const own = this.printouts().filter(
      ({ place, state }) => (state === 'waiting' || state === 'underWay') && idOf(place) === key,
    );
    void this.change(own, ({ state, isDoubtful, failures }) => ({
      state: 'stopped',
      isDoubtful: isDoubtful || (state === 'underWay' && mayBeOut),
      failures: failures + 1,
    }));
    for (const { job } of own) this.pages.forget(job);
    this.closeOutdated();
  }

  private markDone(printouts: readonly Printout[]): void {
    void this.change(printouts, () => ({ state: 'over' }));
  }

  /**
   * Updates each printout with the fields that `changesOf` returns for it. The promise resolves when the changes are
   * stored on the device.
   */
  private change(
    printouts: readonly Printout[],
    changesOf: (printout: Printout) => Partial<Printout>,
  ): Promise<void> {
    const ids = new Set(printouts.map(({ id }) => id));
    this.printouts.update((all) => {
      const changed = all.map((printout) =>
        ids.has(printout.id) ? { ...printout, ...changesOf(printout) } : printout,
      );
      const open = new Set(changed.filter(({ state }) => state !== 'over').map(({ order }) => order));
      return changed.filter(({ order }) => open.has(order));
    });
    return this.remember(printouts.map(({ order }) => order));
  }

  private async remember(orders: readonly PrintOrder[]): Promise<void> {
    const writing = [...new Set(orders)].map(async (order) => order.remember?.(this.printoutsOf(order)));
    await Promise.all(writing);
  }

  private placeFor(printout: Printout): PrintPlace | undefined {
    return placeToPrintAgain(printout, this.printoutsOf(printout.order), this.saved.active());
  }

  private warningOf(key: string, printouts: readonly Printout[]): PrinterWarning {
    const stopped = printouts.filter(({ state }) => state === 'stopped');
    const doubtful = printouts.filter(({ isDoubtful }) => isDoubtful);
    return {
      key,
      name: printouts[0] ? this.nameOf(printouts[0].place) : '',
      orderNumbers: [...new Set(printouts.flatMap(({ order }) => order.number ?? []))],
      titles: [...new Set(printouts.flatMap(({ order }) => order.title ?? []))],
      doubtful: [...new Set(doubtful.map((printout) => this.labelOf(printout)))],
      isPrinting: stopped.length === 0,
      failedRetries: Math.max(...printouts.map(({ failures }) => failures)) - 1,
      isWithoutPrinter: stopped.length > 0 && !stopped.some((printout) => this.placeFor(printout)),
    };
  }

  private labelOf({ order, job }: Printout): string {
    const { number, title = this.text('Document') } = order;
    return [number ? `${this.text('order')} ${number}` : title, job.name ?? ''].join(' ').trim();
  }

  private nameOf(place: PrintPlace): string {
    if (place === 'print screen') return this.text('Print dialog');
    return place === 'payment device' ? this.text('Payment device') : nameOf(place);
  }
}
