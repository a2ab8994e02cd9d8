import { inject, Injector } from '@angular/core';
import type { CanActivateFn } from '@angular/router';

/** What was being paid for when the till was closed goes on, whatever page it opens. */
export async function goOnWithPayments(injector: Injector): Promise<void> {
  const [{ UnfinishedPayments }, { DebitPaymentService }, { ReturnPaymentService }] = await Promise.all([
    import('../payment/unfinished-payments'),
    import('../invoices/debit/debit-payment-service'),
    import('../invoices/returns/payment/return-payment-service'),
  ]);
  injector.get(UnfinishedPayments).recover();
  for (const payments of [injector.get(DebitPaymentService), injector.get(ReturnPaymentService)]) {
    payments.recover().catch((error: unknown) => {
      console.error('Open debts and returns can’t be read; they are with the next one.', error);
    });
  }
}

/** A page that has the cart opens after that: what was sold can’t be touched any more. */
export const paymentsFirst: CanActivateFn = async () => {
  await goOnWithPayments(inject(Injector));
  return true;
};
