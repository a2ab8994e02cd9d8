import type { ConfigRow } from '../../offline/database/database-schema';
import type { LocalDatabase } from '../../offline/database/local-database';
import { lowerStock } from '../../offline/sales/lower-stock';
import { waitingStockKey } from '../../offline/sales/waiting-stock';
import { keyOf } from '../record/payment-record-store';
import type { SaleAnswer, SaleRecord } from '../request/sale-request';
import type { DeviceSale, QueuedSale } from './device-sale';
import { raiseLastNumbers, readLastNumbers, takeOrderNumber } from './sale-numbers';

/**
 * Gives an offline sale its invoice, payment and order numbers, and stores it in the offline queue. Also deletes
 * `record`, the stored state of the payment. All of this happens in one transaction, so that a crash can't lose the
 * sale or store it twice.
 */
export function storeSale(
  database: LocalDatabase,
  sale: DeviceSale,
  record: SaleRecord,
  notesOf: (record: SaleRecord) => readonly ConfigRow[],
): Promise<SaleAnswer> {
  const { config, offlineProductVariants } = database;
  const { registerId, paymentCount, settings, stock } = sale;
  const queue = database[sale.queue];
  return database.transaction('rw', queue, config, offlineProductVariants, async () => {
    const recordKey = keyOf(record.kind, record.id);
    if (!(await config.get(recordKey)))
      throw new Error('The payment is already settled, or belongs to another merchant.');

    const order = settings.orderNumberEnabled ? await takeOrderNumber(database, registerId) : undefined;
    const last = await readLastNumbers(database);
    let invoice = last.invoice;
    let queued: QueuedSale;
    // Skip the invoice numbers of sales that are still in the queue "sell". The invoice counter on the device may be
    // too low, so the next number may already be taken. The queue for the back end's newer API can't be searched by
    // invoice number, so its sales just get the next number.
    do queued = sale.complete({ invoice: ++invoice, lastPayment: last.payment, order });
    while (sale.queue === 'sell' && (await queue.get(queued.key)));

    await queue.add(queued.row);
    await config.put({ key: waitingStockKey(queued.key), value: stock });
    await lowerStock(database, stock);
    await raiseLastNumbers(database, { invoice, payment: last.payment + paymentCount });
    await config.delete(recordKey);
    await config.bulkPut(notesOf({ ...record, answer: queued.answer }));
    return queued.answer;
  });
}
