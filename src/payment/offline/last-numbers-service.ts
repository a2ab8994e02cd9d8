import { inject, Service } from '@angular/core';
import { InvoiceNumberConfig } from '../../core/app-constants';
import { BackgroundSync } from '../../offline/background-sync';
import type { MerchantRun } from '../../offline/merchant-run';
import { OfflineInvoiceService } from '../../offline/sales/offline-invoice-service';
import { raiseLastNumbers } from './sale-numbers';

/** Loads the latest invoice and payment numbers from the back end. Offline sales continue from these numbers. */
@Service()
export class LastNumbersService {
  private readonly backEnd = inject(OfflineInvoiceService);
  private readonly sync = new BackgroundSync(
    'last numbers',
    InvoiceNumberConfig.LAST_INVOICE_INTERVAL,
    (run) => this.fetch(run),
  );

  /** Loads the latest invoice and payment numbers now, and again every three hours. */
  syncInvoiceCount(): void {
    void this.sync.start();
  }

  private async fetch(run: MerchantRun): Promise<void> {
    const answers = await Promise.all([
      run.request(this.backEnd.getLastInvoiceNumber()),
      run.request(this.backEnd.getLastPaymentNumber()),
    ]);
    const [invoice, payment] = answers.map((last) => last || 0);
    const { config } = run.database;
    await run.database.transaction('rw', config, () => raiseLastNumbers(run.database, { invoice, payment }));
  }
}
