import { inject, Injector } from '@angular/core';
import type { CanActivateFn } from '@angular/router';

async function unfinished(injector: Injector) {
  const [{ UnfinishedPayments }, { UnfinishedInvoices }] = await Promise.all([
    import('../payment/unfinished-payments'),
    import('../invoices/payments/unfinished-invoices'),
  ]);
  return { sales: injector.get(UnfinishedPayments), invoices: injector.get(UnfinishedInvoices) };
}

/** What was being paid for when the till was closed goes on, whatever page it opens. */
export async function goOnWithPayments(injector: Injector): Promise<void> {
  const { sales, invoices } = await unfinished(injector);
  invoices.recover();
  await sales.recover();
}

export async function tellOpenInvoices(injector: Injector): Promise<void> {
  const { invoices } = await unfinished(injector);
  await invoices.tell();
}

/** A page that has the cart opens after that: what was sold can’t be touched any more. */
export const paymentsFirst: CanActivateFn = async () => {
  await goOnWithPayments(inject(Injector));
  return true;
};
