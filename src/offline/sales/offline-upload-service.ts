import { inject, Service } from '@angular/core';
import { OFFLINE_SYNC_BATCH_SIZE } from '../../core/app-constants';
import { BackgroundSync } from '../background-sync';
import { MerchantLeftError, type MerchantRun } from '../merchant-run';
import { PosRebornApiService } from '../pos-reborn-api-service';
import { OfflineInvoiceService } from './offline-invoice-service';
import { sendQueue } from './send-queue';

const NAME = 'offline sales';
/**
 * The number of sales of the newer API family in one request. It is small, because these sales include their receipts.
 */
const NEWER_BATCH_SIZE = 5;
/** How long the app waits before it sends refused sales again, unless another upload starts earlier. */
const INTERVAL_MS = 600_000;
const MAX_WAIT_MS = 10_000;

/**
 * Uploads the sales that were made offline, separately for each API family. This runs in the background, so the cashier
 * doesn't have to wait.
 */
@Service()
export class OfflineUploadService {
  private readonly older = inject(OfflineInvoiceService);
  private readonly newer = inject(PosRebornApiService);
  private readonly sync = new BackgroundSync(NAME, INTERVAL_MS, (run) => this.upload(run));
  /** Whether the back end has answered for every sale of the last upload. A refused sale also counts as answered. */
  private areAllAnswered = true;

  /** Uploads all waiting sales of both API families. Does nothing while an upload is in progress. */
  start(): Promise<void> {
    return this.sync.start();
  }

  /**
   * Uploads the offline sales, and waits for at most ten seconds until they are uploaded. Call this before loading
   * stock from the back end. Returns `false` if the back end may have received sales for which this device got no
   * answer.
   */
  async waitForUpload(run: MerchantRun): Promise<boolean> {
    await this.start();
    return (await run.whenEnded(NAME, MAX_WAIT_MS)) && this.areAllAnswered;
  }

  private async upload(run: MerchantRun): Promise<void> {
    this.areAllAnswered = false;
    const isOlderSent = await this.syncOfflineSellInvoices(run);
    const isNewerSent = await this.syncOfflineSales(run);
    // This error makes the upload run again soon, with a longer pause after each failure.
    if (!isOlderSent || !isNewerSent) throw new Error('Some offline sales could not be uploaded.');
    this.areAllAnswered = true;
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
      prepare: (keys) => this.syncOfflineInvoiceNumbers(run, keys),
    });
  }

  /**
   * Reports the invoice numbers of offline sales to the back end, separately for each shift. Returns the keys of the
   * sales that may be uploaded. If the report fails, the sales of that shift have to wait.
   */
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
          await run.request(this.newer.syncOfflineInvoiceNumbers({ shiftId, invoiceNumbers }));
          return ofShift.map(({ key }) => key);
        } catch (error) {
          if (error instanceof MerchantLeftError) throw error;
          console.error(
            `The invoice numbers of shift ${shiftId} could not be sent. Its sales will be uploaded later.`,
            error,
          );
          return [];
        }
      }),
    );
    return announced.flat();
  }
}

/** The fields that the upload reads from an offline sale of the newer API family. */
interface NewerSale {
  readonly shiftId?: number | null;
  readonly offlineData?: { readonly invoiceNumber: string };
}
