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
 * Restores the last cart before the sell page or another page that uses the cart opens. If the app was closed during a
 * payment for this cart, the cashier can't change the cart, because the customer may already have paid.
 */
export const resumePaymentsGuard: CanActivateFn = async () => {
  await resumePayments(inject(Injector));
  return true;
};
