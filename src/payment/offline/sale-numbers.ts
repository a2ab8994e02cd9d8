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
  /**
   * The last payment number in use. The first payment of this sale gets the next number. The other payments get the
   * numbers after that, or the same number as the first payment if the sale is uploaded to the back end's older API.
   */
  readonly lastPayment: number;
  readonly order?: number;
}

/*
 * Call the functions below inside a database transaction. Otherwise two sales that are stored at the same time could
 * get the same number.
 */

export async function readLastNumbers({ config }: LocalDatabase): Promise<LastNumbers> {
  const rows = await config.bulkGet([invoiceKey, paymentKey]);
  const [invoice, payment] = rows.map((row) => Number(row?.value) || 0);
  return { invoice: invoice ?? 0, payment: payment ?? 0 };
}

/**
 * Stores `taken` as the last invoice and payment numbers in use. If the device already knows a higher number, this
 * function keeps the higher one.
 */
export async function raiseLastNumbers(database: LocalDatabase, taken: Partial<LastNumbers>): Promise<void> {
  const { invoice, payment } = await readLastNumbers(database);
  await database.config.bulkPut([
    { key: invoiceKey, value: Math.max(invoice, taken.invoice ?? 0) },
    { key: paymentKey, value: Math.max(payment, taken.payment ?? 0) },
  ]);
}

/**
 * Returns the next order number for an offline sale. Each register counts its own orders. After
 * `getOfflineInvoiceLimit()` orders, the counter starts again from its first number.
 */
export async function takeOrderNumber({ config }: LocalDatabase, registerId: number): Promise<number> {
  const rows = await config.bulkGet([OrderNumberKey.START, OrderNumberKey.CURR]);
  const start = Number(rows[0]?.value) || 0;
  const current = (rows[1]?.value ?? {}) as Readonly<Record<string, number>>;
  // The register's last order number may be lower than `start`, for example if the shop has raised `start` since that
  // order. The next number is then `start`.
  const last = Math.max(current[registerId] ?? -1, start - 1);
  const next = ((last - start + 1) % getOfflineInvoiceLimit()) + start;
  await config.put({ key: OrderNumberKey.CURR, value: { ...current, [registerId]: next } });
  return Number(`${registerId}${next}`);
}

/**
 * Sets the first order number for offline sales. It is higher than all order numbers that the back end gives to online
 * sales, so that an online order and an offline order can't have the same number.
 */
export async function setOfflineOrderNumberStart(
  { config }: LocalDatabase,
  posSettings: readonly PosSetting[],
  { orderNumberStart }: TemplateSettings,
): Promise<void> {
  const start = Number(orderNumberStart) + Number(settingValueOf(posSettings, PosSettingKey.InvMaxOrders));
  if (Number.isFinite(start)) await config.put({ key: OrderNumberKey.START, value: start });
}

/**
 * Returns the counter at the end of a document number: 941 for "S620300131-1-6-941". Returns 0 if there is no counter.
 */
export function counterOf(documentNumber: string): number {
  return Number(documentNumber.slice(documentNumber.lastIndexOf('-') + 1)) || 0;
}
