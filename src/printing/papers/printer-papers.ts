import { computed, inject, Service, signal } from '@angular/core';
import { SessionEvents } from '../../core/session/session-events';
import { PrinterUnreachableError } from '../../platform/printers/network-printers';
import type { PaintedPage } from '../../platform/printers/page-painter';
import { DrawnPages } from '../outputs/drawn-pages';
import { EpsonOutput } from '../outputs/epson-output';
import { NetworkOutput } from '../outputs/network-output';
import type { PrinterShare } from '../print-plan';
import { isEpsonPrinter, keyOf, nameOf, type SavedPrinter } from '../saved/saved-printer';

/** What papers belong to: a sale, a return or any other document. */
export interface PaperOrder {
  /** as the cashier and the kitchen know it */
  readonly number?: string;
  /** Writes down what is still to print. Never fails: paper comes out all the same. */
  readonly remember?: (open: readonly OpenPapers[]) => Promise<void>;
}

/** An order's papers for one printer, less those that it has taken whole. */
export interface OpenPapers extends PrinterShare {
  readonly order: PaperOrder;
  /** "stopped": the printer stood still, and nothing more is tried by itself. */
  readonly state: 'waiting' | 'underWay' | 'stopped';
  /** The printer stood still on the first of them: it may be out all the same. */
  readonly isDoubtful: boolean;
  /** The cashier knows of them: they stay in the message until they are on paper. */
  readonly isReported: boolean;
}

/** As it was written down. */
export type RememberedShare = PrinterShare & Pick<OpenPapers, 'state' | 'isDoubtful'>;

/** What the cashier has to know of a printer. */
export interface PrinterTrouble {
  readonly key: string;
  readonly name: string;
  readonly orderNumbers: readonly string[];
  /** One of its papers may be out. */
  readonly isDoubtful: boolean;
  readonly isPrinting: boolean;
}

/** More than anybody prints again; the newest stay. */
const MOST_REPORTED = 50;

/**
 * Brings papers to the printers that the app drives: each takes its own in the order in which they came, and none
 * waits for another. Where a printer stands still, its papers stay here until the cashier has them printed again
 * or lets go of them.
 */
@Service()
export class PrinterPapers {
  private readonly network = inject(NetworkOutput);
  private readonly epson = inject(EpsonOutput);
  private readonly pages = inject(DrawnPages);

  private readonly open = signal<readonly OpenPapers[]>([]);
  private readonly busyPrinters = new Set<string>();

  readonly troubles = computed(() => {
    const reported = this.open().filter(({ isReported }) => isReported);
    return [...Map.groupBy(reported, ({ printer }) => idOf(printer))].map(([key, papers]) =>
      troubleOf(key, papers),
    );
  });

  constructor() {
    // What is under way still comes out.
    inject(SessionEvents).signedOut.subscribe(() => this.remove(({ state }) => state === 'stopped'));
  }

  /** Settles once it is written down what is to print. */
  async print(order: PaperOrder, shares: readonly PrinterShare[]): Promise<void> {
    // Drawn at once: who is signed in later can't.
    for (const job of shares.flatMap(({ papers }) => papers)) void this.pages.pictureOf(job);
    const fresh = { order, state: 'waiting', isDoubtful: false, isReported: false } as const;
    this.open.update((open) => [...open, ...shares.map((share) => ({ ...share, ...fresh }))]);
    await this.remember(order);
    for (const { printer } of shares) void this.serve(printer);
  }

  /** Goes on where the last run of the till has ended: what was under way then may be out. */
  goOn(order: PaperOrder, shares: readonly RememberedShare[]): void {
    const papers = shares.map((share) => {
      const isReported = share.state !== 'waiting';
      const isDoubtful = share.isDoubtful || share.state === 'underWay';
      return { ...share, order, isReported, isDoubtful, state: isReported ? 'stopped' : 'waiting' } as const;
    });
    this.open.update((open) => [...open, ...papers]);
    for (const { printer } of papers) void this.serve(printer);
  }

  /** Only what isn't on paper, and once however often it is tapped. */
  printAgain(key: string): void {
    const own = this.open().filter(({ printer, state }) => state === 'stopped' && idOf(printer) === key);
    for (const papers of own) this.change(papers, { state: 'waiting' });
    if (own[0]) void this.serve(own[0].printer);
  }

  /** The cashier doesn't need these papers any more. */
  close(key: string): void {
    this.remove(({ printer, isReported }) => isReported && idOf(printer) === key);
  }

  /** Prints all that waits for a printer. After a failure nothing more is tried by itself. */
  private async serve(printer: SavedPrinter): Promise<void> {
    const key = idOf(printer);
    if (this.busyPrinters.has(key)) return;
    this.busyPrinters.add(key);
    const next = () =>
      this.open().find((papers) => papers.state === 'waiting' && idOf(papers.printer) === key);
    try {
      for (let papers = next(); papers; papers = next()) {
        const output = isEpsonPrinter(papers.printer) ? this.epson : this.network;
        await output.printPictures(papers.printer, this.picturesOf(papers));
      }
    } catch (error) {
      this.stop(key, error);
    }
    this.busyPrinters.delete(key);
  }

  /** Whoever asks for the next one has the last one on paper. */
  private async *picturesOf(own: OpenPapers): AsyncGenerator<PaintedPage> {
    for (const [index, job] of own.papers.entries()) {
      const picture = await this.pages.pictureOf(job);
      if (!picture) continue;
      const isDoubtful = index === 0 && own.isDoubtful;
      this.change(own, { papers: own.papers.slice(index), state: 'underWay', isDoubtful });
      await this.remember(own.order);
      yield picture;
    }
    this.remove((papers) => isSame(papers, own));
  }

  /** All that waits for the printer stops with it: the cashier learns of it at once, not one after the other. */
  private stop(key: string, error: unknown): void {
    const mayBeOut = !(error instanceof PrinterUnreachableError);
    const own = this.open().filter(({ printer, state }) => state !== 'stopped' && idOf(printer) === key);
    for (const papers of own) {
      const isDoubtful = papers.isDoubtful || (papers.state === 'underWay' && mayBeOut);
      this.change(papers, { state: 'stopped', isDoubtful, isReported: true });
      papers.papers.forEach((job) => this.pages.forget(job));
    }
    for (const order of new Set(own.map((papers) => papers.order))) void this.remember(order);

    const reported = this.open().filter((papers) => papers.isReported && idOf(papers.printer) === key);
    const tooOld = reported.slice(0, -MOST_REPORTED);
    if (tooOld.length > 0) this.remove((papers) => tooOld.includes(papers));
  }

  private change(own: OpenPapers, changes: Partial<OpenPapers>): void {
    this.open.update((open) =>
      open.map((papers) => (isSame(papers, own) ? { ...papers, ...changes } : papers)),
    );
  }

  private remove(isOver: (papers: OpenPapers) => boolean): void {
    const over = this.open().filter(isOver);
    this.open.update((open) => open.filter((papers) => !over.includes(papers)));
    for (const order of new Set(over.map((papers) => papers.order))) void this.remember(order);
  }

  private async remember(order: PaperOrder): Promise<void> {
    await order.remember?.(this.open().filter((papers) => papers.order === order));
  }
}

/** Both are handed on as they are. */
function isSame(one: OpenPapers, other: OpenPapers): boolean {
  return one.order === other.order && one.printer === other.printer;
}

function idOf(printer: SavedPrinter): string {
  return keyOf(printer) ?? '';
}

function troubleOf(key: string, papers: readonly OpenPapers[]): PrinterTrouble {
  const numbers = papers.flatMap(({ order }) => order.number ?? []);
  return {
    key,
    name: papers[0] ? nameOf(papers[0].printer) : '',
    orderNumbers: [...new Set(numbers)],
    isDoubtful: papers.some(({ isDoubtful }) => isDoubtful),
    isPrinting: papers.every(({ state }) => state !== 'stopped'),
  };
}
