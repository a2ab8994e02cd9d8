import { effect, inject, Injector, runInInjectionContext } from '@angular/core';
import type { CanActivateFn } from '@angular/router';
import { CommonService } from '../core/common-service';
import { injectText } from '../core/text/inject-text';
import type { Payments } from '../payment/payments';

async function openPayments(injector: Injector) {
  const [
    { SaleCartService },
    { UnfinishedPayments },
    { SalePaymentService },
    { DebitPaymentService },
    { ReturnPaymentService },
  ] = await Promise.all([
    import('../sale/cart/sale-cart-service'),
    import('../payment/unfinished-payments'),
    import('../payment/sale-payment-service'),
    import('../invoices/debit/debit-payment-service'),
    import('../invoices/returns/payment/return-payment-service'),
  ]);
  return {
    cart: injector.get(SaleCartService),
    unfinished: injector.get(UnfinishedPayments),
    sales: injector.get(SalePaymentService),
    debits: injector.get(DebitPaymentService),
    returns: injector.get(ReturnPaymentService),
  };
}

/** What was being paid for when the till was closed goes on, whatever page it opens. */
export async function goOnWithPayments(injector: Injector): Promise<void> {
  const { cart, unfinished, debits, returns } = await openPayments(injector);
  await cart.recovered;
  unfinished.recover();
  for (const payments of [debits, returns]) {
    payments.recover().catch((error: unknown) => {
      console.error('Open debts and returns can’t be read; they are with the next one.', error);
    });
  }
}

/** Debts and returns that wait for the cashier are settled where their invoice stands: that one is named. */
export async function tellOpenInvoices(injector: Injector): Promise<void> {
  const { sales, debits, returns } = await openPayments(injector);
  // What is said of the last sale would take the place of this.
  await Promise.all([sales, debits, returns].map((payments) => payments.recover()));
  const text = runInInjectionContext(injector, injectText);
  const questions = [
    ...questionsOf(debits, text('A payment isn’t finished'), ({ saleNumber }) => saleNumber),
    ...questionsOf(returns, text('A return isn’t finished'), ({ refundedSale }) => refundedSale.number),
  ];
  if (questions.length === 0) return;
  const close = await injector.get(CommonService).errorMessageWithClose(questions);
  const watch = effect(
    () => {
      if (debits.matters().size + returns.matters().size > 0) return;
      watch.destroy();
      close();
    },
    { injector },
  );
}

function questionsOf<Request, Answer>(
  { matters, open }: Payments<Request, Answer>,
  text: string,
  numberOf: (request: Request) => string | undefined,
): string[] {
  return [...matters().keys()].map((id) => {
    const request = open().get(id)?.record.request;
    const number = request && numberOf(request);
    return number ? `${text}: ${number}` : text;
  });
}

/** A page that has the cart opens after that: what was sold can’t be touched any more. */
export const paymentsFirst: CanActivateFn = async () => {
  await goOnWithPayments(inject(Injector));
  return true;
};
