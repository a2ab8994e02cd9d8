import { InvoiceNumberConfig, OrderNumberKey, PosSettingKey } from '../../core/app-constants';
import type { PosSetting } from '../../core/settings/pos-settings-service';
import { settingValueOf } from '../../core/settings/setting-value-of';
import type { TemplateSettings } from '../../core/settings/print-template';
import { getOfflineInvoiceLimit } from './offline-invoice-limit';
import type { LocalDatabase } from '../../offline/database/local-database';

const { INVOICE_INCREMENTAL_NUMBER: invoiceKey, PAYMENT_INCREMENTAL_NUMBER: paymentKey } =
  InvoiceNumberConfig;

/** The last numbers that this device knows to be taken. */
export interface LastNumbers {
  readonly invoice: number;
  readonly payment: number;
}

export interface SaleNumbers {
  readonly invoice: number;
  /** the number before that of the sale's first payment */
  readonly lastPayment: number;
  readonly order?: number;
}

/*
 * Everything here belongs into the transaction that stores a sale, so that no two sales get the same number
 * and none is lost.
 */

export async function readLastNumbers({ config }: LocalDatabase): Promise<LastNumbers> {
  const rows = await config.bulkGet([invoiceKey, paymentKey]);
  const [invoice, payment] = rows.map((row) => Number(row?.value) || 0);
  return { invoice: invoice ?? 0, payment: payment ?? 0 };
}

/** Takes note of numbers that are in use, here or elsewhere. Never falls back. */
export async function raiseLastNumbers(database: LocalDatabase, taken: Partial<LastNumbers>): Promise<void> {
  const { invoice, payment } = await readLastNumbers(database);
  await database.config.bulkPut([
    { key: invoiceKey, value: Math.max(invoice, taken.invoice ?? 0) },
    { key: paymentKey, value: Math.max(payment, taken.payment ?? 0) },
  ]);
}

/** Each register counts its orders on its own, and begins again once a device may hold no more sales. */
export async function takeOrderNumber({ config }: LocalDatabase, registerId: number): Promise<number> {
  const rows = await config.bulkGet([OrderNumberKey.START, OrderNumberKey.CURR]);
  const start = Number(rows[0]?.value) || 0;
  const current = (rows[1]?.value ?? {}) as Readonly<Record<string, number>>;
  const last = current[registerId];
  const next = last === undefined ? start : ((last - start + 1) % getOfflineInvoiceLimit()) + start;
  await config.put({ key: OrderNumberKey.CURR, value: { ...current, [registerId]: next } });
  return Number(`${registerId}${next}`);
}

/** Orders made offline are counted behind those that the back end gives out. */
export async function setOfflineOrderNumberStart(
  { config }: LocalDatabase,
  posSettings: readonly PosSetting[],
  { orderNumberStart }: TemplateSettings,
): Promise<void> {
  const start = Number(orderNumberStart) + Number(settingValueOf(posSettings, PosSettingKey.InvMaxOrders));
  if (Number.isFinite(start)) await config.put({ key: OrderNumberKey.START, value: start });
}

/** The counter at the end of a document's number; 0 for one without. */
export function counterOf(documentNumber: string): number {
  return Number(documentNumber.slice(documentNumber.lastIndexOf('-') + 1)) || 0;
}
