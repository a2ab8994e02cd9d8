import { InvoiceNumberConfig, OrderNumberKey, PosSettingKey } from '../../core/app-constants';
import type { PosSetting } from '../../core/settings/pos-settings-service';
import type { TemplateSettings } from '../../core/settings/print-template';
import { settingValueOf } from '../../core/settings/setting-value-of';
import type { LocalDatabase } from '../../offline/database/local-database';
import { getOfflineInvoiceLimit } from './offline-invoice-limit';

const { INVOICE_INCREMENTAL_NUMBER: invoiceKey, PAYMENT_INCREMENTAL_NUMBER: paymentKey } =
  InvoiceNumberConfig;

/** The highest invoice and payment numbers that are in use, as far as this device knows. */
export interface LastNumbers {
  readonly invoice: number;
  readonly payment: number;
}

export interface SaleNumbers {
  readonly invoice: number;
  /** The payment number before the first one of this sale. */
  readonly lastPayment: number;
  readonly order?: number;
}

/* Call the functions below in the transaction that stores a sale. Otherwise two sales could get the same number, or
   a number could be lost. */

export async function readLastNumbers({ config }: LocalDatabase): Promise<LastNumbers> {
  const rows = await config.bulkGet([invoiceKey, paymentKey]);
  const [invoice, payment] = rows.map((row) => Number(row?.value) || 0);
  return { invoice: invoice ?? 0, payment: payment ?? 0 };
}

/** Notes numbers that are in use on this or another device. The stored numbers never decrease. */
export async function raiseLastNumbers(database: LocalDatabase, taken: Partial<LastNumbers>): Promise<void> {
  const { invoice, payment } = await readLastNumbers(database);
  await database.config.bulkPut([
    { key: invoiceKey, value: Math.max(invoice, taken.invoice ?? 0) },
    { key: paymentKey, value: Math.max(payment, taken.payment ?? 0) },
  ]);
}

/**
 * Returns the next order number. Each register has its own counter, which starts again after as many orders as the
 * device may store sales.
 */
export async function takeOrderNumber({ config }: LocalDatabase, registerId: number): Promise<number> {
  const rows = await config.bulkGet([OrderNumberKey.START, OrderNumberKey.CURR]);
  const start = Number(rows[0]?.value) || 0;
  const current = (rows[1]?.value ?? {}) as Readonly<Record<string, number>>;
  const last = current[registerId];
  const next = last === undefined ? start : ((last - start + 1) % getOfflineInvoiceLimit()) + start;
  await config.put({ key: OrderNumberKey.CURR, value: { ...current, [registerId]: next } });
  return Number(`${registerId}${next}`);
}

/**
 * Sets the first order number for offline sales. It comes after all numbers that the back end assigns to online sales.
 */
export async function setOfflineOrderNumberStart(
  { config }: LocalDatabase,
  posSettings: readonly PosSetting[],
  { orderNumberStart }: TemplateSettings,
): Promise<void> {
  const start = Number(orderNumberStart) + Number(settingValueOf(posSettings, PosSettingKey.InvMaxOrders));
  if (Number.isFinite(start)) await config.put({ key: OrderNumberKey.START, value: start });
}

/** Returns the counter at the end of a document number, or 0 if the number has none. */
export function counterOf(documentNumber: string): number {
  return Number(documentNumber.slice(documentNumber.lastIndexOf('-') + 1)) || 0;
}
