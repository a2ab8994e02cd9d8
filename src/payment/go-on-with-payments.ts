import { inject, Injector } from '@angular/core';
import type { CanActivateFn } from '@angular/router';

/** For every page that has the cart: what was being paid for when the till was closed goes on first. */
export const goOnWithPayments: CanActivateFn = async () => {
  const injector = inject(Injector);
  const [{ UnfinishedPayments }, { DebitPaymentService }, { ReturnPaymentService }] = await Promise.all([
    import('./unfinished-payments'),
    import('../invoices/debit/debit-payment-service'),
    import('../invoices/returns/payment/return-payment-service'),
  ]);
  injector.get(UnfinishedPayments).recover();
  for (const payments of [injector.get(DebitPaymentService), injector.get(ReturnPaymentService)]) {
    payments.recover().catch((error: unknown) => {
      console.error('Open debts and returns can’t be read; they are with the next one.', error);
    });
  }
  return true;
};
