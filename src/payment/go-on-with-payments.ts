import { inject, Injector } from '@angular/core';
import type { CanActivateFn } from '@angular/router';

/** For every page that has the cart: what was being paid for when the till was closed goes on first. */
export const goOnWithPayments: CanActivateFn = async () => {
  const injector = inject(Injector);
  const { UnfinishedPayments } = await import('./unfinished-payments');
  injector.get(UnfinishedPayments).recover();
  return true;
};
