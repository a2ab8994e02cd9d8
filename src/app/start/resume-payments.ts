import { inject, Injector } from '@angular/core';
import type { CanActivateFn } from '@angular/router';

async function unfinished(injector: Injector) {
  const [{ UnfinishedPayments }, { UnfinishedInvoices }] = await Promise.all([
    import('../../payment/unfinished-payments'),
    import('../../invoices/payments/unfinished-invoices'),
  ]);
  return { sales: injector.get(UnfinishedPayments), invoices: injector.get(UnfinishedInvoices) };
}

/** Continues the payments that were in progress when the app was closed. */
export async function resumePayments(injector: Injector): Promise<void> {
  const { sales, invoices } = await unfinished(injector);
  invoices.recover();
  await sales.recover();
}

export async function showUnfinishedInvoices(injector: Injector): Promise<void> {
  const { invoices } = await unfinished(injector);
  await invoices.showUnfinished();
}

/**
 * Restores the last cart before opening a page that uses it, such as the sell page. If the app was closed while the
 * customer was paying, the cart stays locked, because the customer may already have paid.
 */
export const resumePaymentsGuard: CanActivateFn = async () => {
  await resumePayments(inject(Injector));
  return true;
};
