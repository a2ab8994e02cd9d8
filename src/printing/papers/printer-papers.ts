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
import { ScreenOutput } from '../outputs/screen-output';
import type { PrintJob } from '../print-plan';
import { isEpsonPrinter, nameOf } from '../saved/saved-printer';
import { SavedPrinters } from '../saved/saved-printers';
import {
  idOf,
  isOutdated,
  type Paper,
  type PaperOrder,
  placeToPrintAgain,
  type PlannedPaper,
  type PrintPlace,
  type RememberedPaper,
} from './paper';

/** The warning that the cashier sees about a printer that has failed. */
export interface PrinterTrouble {
  readonly key: string;
  readonly name: string;
  readonly orderNumbers: readonly string[];
  /** The titles of the unprinted documents that have no order number. */
  readonly titles: readonly string[];
  /**
   * Describes the documents that may have come out, such as "order 51 ticket", so that the cashier can look for them.
   */
  readonly doubtful: readonly string[];
  readonly isPrinting: boolean;
  /** How many times the cashier has tried to print these documents again without success. */
  readonly failedAgain: number;
  /** Whether no printer is left on which any of these documents could be printed. */
  readonly isWithoutPrinter: boolean;
}

/**
 * Sends documents to their printers. Each printer gets its documents in the order in which they were added, and doesn't
 * wait for other printers. If a printer fails, its documents are kept until the cashier prints them again or dismisses
 * the warning.
 */
@Service()
export class PrinterPapers {
  private readonly network = inject(NetworkOutput);
  private readonly epson = inject(EpsonOutput);
  private readonly screen = inject(ScreenOutput);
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
   * The documents of all orders that aren't completely printed. Printed documents stay until the whole order is done,
   * because they show which printer has already printed what.
   */
  private readonly papers = signal<readonly Paper[]>([]);
  private readonly byOrder = computed(() => Map.groupBy(this.papers(), ({ order }) => order));
  /** For each printer, a promise that resolves when all its documents so far have been printed or have failed. */
  private readonly served = new Map<string, Promise<void>>();

  private readonly reported = computed(() =>
    this.papers().filter(
      ({ failures, state, merchant }) => failures > 0 && state !== 'over' && merchant === this.merchant(),
    ),
  );
  readonly troubles = computed(() =>
    [...Map.groupBy(this.reported(), ({ place }) => idOf(place))].map(([key, papers]) =>
      this.troubleOf(key, papers),
    ),
  );

  constructor() {
    // At a sign-out, waiting documents are still printed. Failed receipts are dropped, since they were for this
    // cashier's customers. Failed kitchen tickets and reports are kept for the next cashier.
    inject(SessionEvents).signedOut.subscribe(() => {
      const isNeeded = ({ order, job }: Paper) => order.isLasting || job.isForKitchen;
      this.letGo(this.papers().filter((paper) => paper.state === 'stopped' && !isNeeded(paper)));
    });
  }

  /**
   * Resolves when the documents are stored on the device, and those for the print dialog or the payment device have
   * been passed on. Rejects, without printing anything, if a page for one of these two can't be created.
   */
  async print(order: PaperOrder, planned: readonly PlannedPaper[]): Promise<void> {
    const forDevice = planned.filter(({ place }) => typeof place === 'string');
    // Create all pages now, because they need data of the signed-in merchant, who may sign out before they are printed.
    const written = Promise.all(forDevice.map(({ job }) => this.pages.pageOf(job)));
    for (const { place, job } of planned) if (typeof place !== 'string') void this.pages.pictureOf(job);
    await written;

    const papers = this.add(
      order,
      planned.map((paper) => ({ ...paper, state: 'waiting', isDoubtful: false, failures: 0 })),
    );
    await this.remember([order]);
    this.serve(papers);
    await Promise.all(forDevice.map(async ({ place }) => this.served.get(idOf(place))));
  }

  /**
   * Continues with the documents that an earlier run of the app hasn't printed. If one was being printed at that time,
   * it may have come out, so the cashier decides about it.
   */
  goOn(order: PaperOrder, remembered: readonly RememberedPaper[]): void {
    const papers = remembered.map((paper): RememberedPaper => {
      const { state, failures, isDoubtful } = paper;
      if (state === 'over' || (state === 'waiting' && failures === 0)) return paper;
      return {
        ...paper,
        state: 'stopped',
        isDoubtful: isDoubtful || state === 'underWay',
        failures: Math.max(failures, 1),
      };
    });
    this.serve(this.add(order, papers));
  }

  /**
   * Prints the documents again that have failed on this printer. Further taps do nothing while they are being printed.
   */
  printAgain(key: string): void {
    const stopped = this.reported().filter(({ place, state }) => state === 'stopped' && idOf(place) === key);
    // Choose the printers for all documents before the first one changes, so that all copies go to the same printer.
    const places = new Map(stopped.map((paper) => [paper.id, this.placeFor(paper)]));
    void this.change(stopped, ({ id, failures }) => {
      const place = places.get(id);
      return place ? { place, state: 'waiting' } : { failures: failures + 1 };
    });
    this.serve(this.papers().filter(({ id }) => places.get(id)));
  }

  /** Drops the failed documents of this printer, because the cashier has dismissed the warning. */
  close(key: string): void {
    this.letGo(this.reported().filter(({ place }) => idOf(place) === key));
  }

  /** Drops the failed documents that are too old to be of use. */
  closeOutdated(): void {
    this.letGo(this.papers().filter(({ state, order }) => state === 'stopped' && isOutdated(order)));
  }

  /**
   * Removes an order from this tab, so that another tab can take it over. Returns `false`, and keeps the order, while
   * this tab may still print one of its documents.
   */
  leave(order: PaperOrder): boolean {
    const papers = this.papersOf(order);
    const isAtRest = papers.every(({ state }) => state === 'stopped' || state === 'over');
    if (papers.length === 0 || !isAtRest) return false;
    this.papers.update((all) => all.filter((paper) => paper.order !== order));
    return true;
  }

  private papersOf(order: PaperOrder): readonly Paper[] {
    return this.byOrder().get(order) ?? [];
  }

  private add(order: PaperOrder, remembered: readonly RememberedPaper[]): readonly Paper[] {
    const merchant = order.merchant ?? this.merchant();
    const papers = remembered.map((paper) => ({ ...paper, id: crypto.randomUUID(), order, merchant }));
    this.papers.update((others) => [...others, ...papers]);
    return papers;
  }

  private serve(papers: readonly Paper[]): void {
    for (const key of new Set(papers.map(({ place }) => idOf(place)))) {
      const before = this.served.get(key) ?? Promise.resolve();
      this.served.set(
        key,
        before.then(() => this.putOut(key)),
      );
    }
  }

  /**
   * Prints all documents that wait for this printer. If one fails, the others stop as well, until the cashier tries
   * again.
   */
  private async putOut(key: string): Promise<void> {
    try {
      for (let paper = this.nextFor(key); paper; paper = this.nextFor(key)) await this.bring(paper);
    } catch (error) {
      this.stop(key, error);
    }
  }

  private nextFor(key: string): Paper | undefined {
    return this.papers().find(({ place, state }) => state === 'waiting' && idOf(place) === key);
  }

  /** Returns whether the document still has to be printed. The cashier may have dismissed it a moment ago. */
  private isWanted({ id }: Paper): boolean {
    return this.papers().some((paper) => paper.id === id && paper.state === 'waiting');
  }

  /** Prints this document, together with all others of the same order that wait for the same printer. */
  private bring(paper: Paper): Promise<void> {
    const { place, order, failures } = paper;
    if (place === 'payment device') {
      return this.handOver(
        paper,
        this.contentsOf(paper, (job) => this.pages.pageOf(job)),
      );
    }
    if (place === 'print screen') {
      const pages = this.contentsOf(paper, async (job) => {
        await order.mayOpenScreen;
        return this.pages.pageOf(job);
      });
      return this.screen.openAll(pages);
    }
    const pictures = this.contentsOf(paper, (job) => this.pages.pictureOf(job));
    return isEpsonPrinter(place)
      ? this.epson.printPictures(place, pictures, failures > 0)
      : this.network.printPictures(place, pictures);
  }

  /**
   * Yields the content of one document after the other. A consumer that asks for the next one has printed the last one,
   * which is then marked as done.
   */
  private async *contentsOf<Content>(
    first: Paper,
    prepare: (job: PrintJob) => Promise<Content | undefined>,
  ): AsyncGenerator<Content> {
    const key = idOf(first.place);
    for (let paper: Paper | undefined = first; paper?.order === first.order; paper = this.nextFor(key)) {
      const content = await prepare(paper.job);
      if (!this.isWanted(paper)) continue;
      if (content === undefined) {
        this.leaveToUser(paper);
        continue;
      }
      await this.change([paper], () => ({ state: 'underWay' }));
      yield content;
      this.letGo([paper]);
    }
  }

  /** Opens the print dialog for a document that can't be sent to its printer. One dialog is enough for all copies. */
  private leaveToUser({ order, job }: Paper): void {
    const copies = this.papers().filter(
      (paper) => paper.order === order && paper.job === job && paper.state === 'waiting',
    );
    const first = copies[0]?.id;
    void this.change(copies, ({ id }) => (id === first ? { place: 'print screen' } : { state: 'over' }));
    this.serve(this.papers().filter(({ id }) => id === first));
  }

  /**
   * Prints on the payment device. Its plugin may never answer, even if the document has come out, so the app doesn't
   * wait for it.
   */
  private async handOver(paper: Paper, pages: AsyncIterable<string>): Promise<void> {
    for await (const content of pages) {
      this.paymentDevice.printOnSurepay({ content, type: 'surepay' }).catch((error: unknown) => {
        console.error('The payment device can’t print.', error);
        // The document has already been marked as done, so add it again as a failed one.
        const again = { ...paper, id: crypto.randomUUID(), failures: paper.failures + 1 };
        this.papers.update((papers) => [...papers, { ...again, state: 'stopped', isDoubtful: true }]);
        void this.remember([paper.order]);
      });
    }
  }

  /** Marks all documents of this printer as failed at once, so that the cashier sees one warning for all of them. */
  private stop(key: string, error: unknown): void {
    const mayBeOut = !(error instanceof PrinterUnreachableError);
    const own = this.papers().filter(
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

  private letGo(papers: readonly Paper[]): void {
    void this.change(papers, () => ({ state: 'over' }));
  }

  /** Resolves when the changes are stored on the device. */
  private change(papers: readonly Paper[], changesOf: (paper: Paper) => Partial<Paper>): Promise<void> {
    const ids = new Set(papers.map(({ id }) => id));
    this.papers.update((all) => {
      const changed = all.map((paper) => (ids.has(paper.id) ? { ...paper, ...changesOf(paper) } : paper));
      const open = new Set(changed.filter(({ state }) => state !== 'over').map(({ order }) => order));
      return changed.filter(({ order }) => open.has(order));
    });
    return this.remember(papers.map(({ order }) => order));
  }

  private async remember(orders: readonly PaperOrder[]): Promise<void> {
    const writing = [...new Set(orders)].map(async (order) => order.remember?.(this.papersOf(order)));
    await Promise.all(writing);
  }

  private placeFor(paper: Paper): PrintPlace | undefined {
    return placeToPrintAgain(paper, this.papersOf(paper.order), this.saved.active());
  }

  private troubleOf(key: string, papers: readonly Paper[]): PrinterTrouble {
    const stopped = papers.filter(({ state }) => state === 'stopped');
    const doubtful = papers.filter(({ isDoubtful }) => isDoubtful);
    return {
      key,
      name: papers[0] ? this.nameOf(papers[0].place) : '',
      orderNumbers: [...new Set(papers.flatMap(({ order }) => order.number ?? []))],
      titles: [...new Set(papers.flatMap(({ order }) => order.title ?? []))],
      doubtful: [...new Set(doubtful.map((paper) => this.labelOf(paper)))],
      isPrinting: stopped.length === 0,
      failedAgain: Math.max(...papers.map(({ failures }) => failures)) - 1,
      isWithoutPrinter: stopped.length > 0 && !stopped.some((paper) => this.placeFor(paper)),
    };
  }

  private labelOf({ order, job }: Paper): string {
    const { number, title = this.text('Document') } = order;
    return [number ? `${this.text('order')} ${number}` : title, job.name ?? ''].join(' ').trim();
  }

  private nameOf(place: PrintPlace): string {
    if (place === 'print screen') return this.text('Print dialog');
    return place === 'payment device' ? this.text('Payment device') : nameOf(place);
  }
}
