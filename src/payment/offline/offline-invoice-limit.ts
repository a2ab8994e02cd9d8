import { OFFLINE_INVOICE_LIMIT } from '../../core/app-constants';

/** Returns how many offline sales this device may store before it has to upload them. */
export function getOfflineInvoiceLimit(): number {
  return /android/i.test(navigator.userAgent) ? OFFLINE_INVOICE_LIMIT.android : OFFLINE_INVOICE_LIMIT.others;
}

export function getOfflineInvoiceUsagePercent(count: number): number {
  return (100 * count) / getOfflineInvoiceLimit();
}
