import { effect, inject, Injector, type Signal } from '@angular/core';
import { OnlineOfflineService } from '../../core/connection/online-offline-service';
import { fetchAhead } from '../../core/timing/fetch-ahead';
import { resumePayments, showUnfinishedInvoices } from './resume-payments';

const loadUpload = fetchAhead(() => import('../../offline/sales/offline-upload-service'));
const loadReceipts = fetchAhead(() => import('../../receipts/receipt-printer'));

/**
 * Continues uploads, payments and printing that weren't finished when the app was last closed. This happens in the
 * background, as soon as a page for signed-in users is open.
 */
export function continueUnfinishedWork(isPastSignIn: Signal<boolean>): void {
  const injector = inject(Injector);
  const isOnline = inject(OnlineOfflineService).online;
  effect(() => {
    if (!isPastSignIn() || !isOnline()) return;
    void loadUpload().then(({ OfflineUploadService }) => injector.get(OfflineUploadService).start());
  });
  effect(() => {
    if (!isPastSignIn()) return;
    void continuePrinting(injector);
    resumePayments(injector)
      .then(() => showUnfinishedInvoices(injector))
      .catch((error: unknown) => {
        console.error('Unfinished payments could not be continued. The next sell page tries again.', error);
      });
  });
}

export async function continuePrinting(injector: Injector): Promise<void> {
  const { ReceiptPrinter } = await loadReceipts();
  await injector.get(ReceiptPrinter).recover();
}
