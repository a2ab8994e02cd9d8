import { inject, Service } from '@angular/core';
import { OFFLINE_SYNC_BATCH_SIZE } from '../../core/app-constants';
import { BackgroundSync } from '../background-sync';
import { MerchantLeftError, type MerchantRun } from '../merchant-run';
import { PosRebornApiService } from '../pos-reborn-api-service';
import { OfflineInvoiceService } from './offline-invoice-service';
import { sendQueue } from './send-queue';

const NAME = 'offline sales';
/**
 * How many sales are uploaded in one request to the back end's newer API. The number is small, because each of these
 * sales contains its whole receipt and is therefore large.
 */
const NEWER_BATCH_SIZE = 5;
/** How long the app waits before it uploads refused sales again, unless another upload starts earlier. */
const INTERVAL_MS = 600_000;
const MAX_WAIT_MS = 10_000;

/** Uploads offline sales in the background, so the cashier doesn't have to wait. */
@Service()
export class OfflineUploadService {
  private readonly older = inject(OfflineInvoiceService);
  private readonly newer = inject(PosRebornApiService);
  private readonly sync = new BackgroundSync(NAME, INTERVAL_MS, (run) => this.upload(run));
  /**
   * `true` if the back end has responded to every sale of the last upload, even if it has refused some of them. `false`
   * if some responses are missing, for example because the network was lost.
   */
  private areAllAnswered = true;

  /** Starts to upload all offline sales that are stored on the device. Does nothing while an upload is in progress. */
  start(): Promise<void> {
    return this.sync.start();
  }

  /**
   * Uploads the offline sales and waits up to ten seconds for the upload to finish. Call this before loading stock from
   * the back end, so that the stock already reflects these sales. Returns `false` if it isn't certain which sales the
   * back end has received.
   */
  async waitForUpload(run: MerchantRun): Promise<boolean> {
    await this.start();
    return (await run.whenEnded(NAME, MAX_WAIT_MS)) && this.areAllAnswered;
  }

  private async upload(run: MerchantRun): Promise<void> {
    this.areAllAnswered = false;
    const isOlderSent = await this.syncOfflineSellInvoices(run);
    const isNewerSent = await this.syncOfflineSales(run);
    // Throwing an error makes the upload run again soon, after a pause that gets longer with each failure.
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
   * Reports the invoice numbers of offline sales to the back end before the sales are uploaded, so that no other sale
   * gets these numbers. Sends one request for each shift. Returns the keys of the sales whose numbers have been
   * reported. The other sales wait for the next upload.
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

/** An offline sale in the format of the back end's newer API. Contains only the fields that this service reads. */
interface NewerSale {
  readonly shiftId?: number | null;
  readonly offlineData?: { readonly invoiceNumber: string };
}
