import { effect, inject, Injector, type Signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { exhaustMap } from 'rxjs';
import { OnlineOfflineService } from '../../core/connection/online-offline-service';
import { fetchAhead } from '../../core/timing/fetch-ahead';
import { RegisterService } from '../../registers/register-service';
import type { Register } from '../../registers/register-types';
import { CLOSING } from '../../shift/shift-change';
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
  inject(RegisterService)
    .registerLoaded.pipe(
      exhaustMap((register) => printMissedReport(injector, register)),
      takeUntilDestroyed(),
    )
    .subscribe();
}

/**
 * Prints the shift report of a closed register if the app was restarted, or lost the network, while the register was
 * being closed.
 */
async function printMissedReport(injector: Injector, register: Register): Promise<void> {
  try {
    const { LocalDatabase } = await import('../../offline/database/local-database');
    const { config } = await LocalDatabase.getDB();
    if (!(await config.get(CLOSING))) return;
    const { CloseRegisterService } = await import('../../shift/closing/close-register-service');
    await injector.get(CloseRegisterService).printMissedReport(register);
  } catch (error) {
    console.warn('A missed shift report could not be printed yet. The app will try again.', error);
  }
}

export async function continuePrinting(injector: Injector): Promise<void> {
  const { ReceiptPrinter } = await loadReceipts();
  await injector.get(ReceiptPrinter).recover();
}
