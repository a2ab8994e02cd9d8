import { inject, Service } from '@angular/core';
import { OFFLINE_SYNC_BATCH_SIZE } from '../../core/app-constants';
import { BackgroundSync } from '../background-sync';
import { MerchantLeftError, type MerchantRun } from '../merchant-run';
import { PosRebornApiService } from '../pos-reborn-api-service';
import { OfflineInvoiceService } from './offline-invoice-service';
import { sendQueue } from './send-queue';

const NAME = 'offline sales';
/** Newer sales carry their receipt. */
const NEWER_BATCH_SIZE = 5;
/** Until what was refused is sent again, if nothing begins a run before. */
const INTERVAL_MS = 600_000;
const LONGEST_WAIT_MS = 10_000;

/** Brings the sales that were made offline to both back ends. No cashier waits for it. */
@Service()
export class OfflineUploadService {
  private readonly older = inject(OfflineInvoiceService);
  private readonly newer = inject(PosRebornApiService);
  private readonly sync = new BackgroundSync(NAME, INTERVAL_MS, (run) => this.upload(run));
  /** The back end has answered for every sale of the last run. */
  private isAnswered = true;

  /** Sends all that waits, whichever back end sells now. Does nothing while that is under way. */
  start(): Promise<void> {
    return this.sync.start();
  }

  /**
   * For whoever takes over the back end's stock: gives that time to hear of these sales. False when it may have
   * some of them without this device knowing.
   */
  async whenSent(run: MerchantRun): Promise<boolean> {
    await this.start();
    return (await run.whenEnded(NAME, LONGEST_WAIT_MS)) && this.isAnswered;
  }

  private async upload(run: MerchantRun): Promise<void> {
    this.isAnswered = false;
    const isOlderSent = await this.syncOfflineSellInvoices(run);
    const isNewerSent = await this.syncOfflineSales(run);
    // The next run begins soon, and later with each that fails.
    if (!isOlderSent || !isNewerSent) throw new Error('Some offline sales could not be sent.');
    this.isAnswered = true;
  }

  private syncOfflineSellInvoices(run: MerchantRun): Promise<boolean> {
    return sendQueue(run, {
      table: run.database.sell,
      batchSize: OFFLINE_SYNC_BATCH_SIZE,
      send: (sales) => this.older.syncOfflineInvoices(sales),
    });
  }

  private syncOfflineSales(run: MerchantRun): Promise<boolean> {
    return sendQueue(run, {
      table: run.database.sales,
      batchSize: NEWER_BATCH_SIZE,
      send: (sales) => this.newer.syncOfflineInvoices(sales),
      announce: (keys) => this.syncOfflineInvoiceNumbers(run, keys),
    });
  }

  /** The back end has to know which numbers are taken, shift by shift. Where that fails, the shift's sales wait. */
  private async syncOfflineInvoiceNumbers(
    run: MerchantRun,
    keys: readonly string[],
  ): Promise<readonly string[]> {
    const sales: { key: string; shiftId: number; invoiceNumber?: string }[] = [];
    await run.database.sales
      .where(':id')
      .anyOf([...keys])
      .each((sale: NewerSale, { primaryKey: key }) => {
        const { shiftId, offlineData } = sale;
        sales.push({ key, shiftId: Number(shiftId), invoiceNumber: offlineData?.invoiceNumber });
      });
    const shifts = [...Map.groupBy(sales, ({ shiftId }) => shiftId)];
    const announced = await Promise.all(
      shifts.map(async ([shiftId, ofShift]) => {
        const invoiceNumbers = ofShift.flatMap(({ invoiceNumber }) => invoiceNumber ?? []);
        try {
          await run.ask(this.newer.syncOfflineInvoiceNumbers({ shiftId, invoiceNumbers }));
          return ofShift.map(({ key }) => key);
        } catch (error) {
          if (error instanceof MerchantLeftError) throw error;
          console.error(`The invoice numbers of shift ${shiftId} can’t be announced; its sales wait.`, error);
          return [];
        }
      }),
    );
    return announced.flat();
  }
}

/** What matters here of a row of the newer queue. */
interface NewerSale {
  readonly shiftId?: number | null;
  readonly offlineData?: { readonly invoiceNumber: string };
}
