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
  injector
    .get(DebitPaymentService)
    .recover()
    .catch((error: unknown) => console.error('Open debts can’t be read; they are when one is paid.', error));
  injector
    .get(ReturnPaymentService)
    .recover()
    .catch((error: unknown) =>
      console.error('Open returns can’t be read; they are with the next one.', error),
    );
  return true;
};
