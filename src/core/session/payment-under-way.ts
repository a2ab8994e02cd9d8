import { Service } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { BehaviorSubject, filter, firstValueFrom, map } from 'rxjs';

/**
 * Knows whether a customer is paying or a register is being closed. Anything that takes the page away from the cashier
 * has to wait until that has ended, for example a refused sign-in, a sign-out in another tab, or another device that
 * takes over the register:
 *
 *     await payment.whenOver();
 */
@Service()
export class PaymentUnderWay {
  private readonly payments$ = new BehaviorSubject(0);

  readonly isUnderWay = toSignal(this.payments$.pipe(map((payments) => payments > 0)), { requireSync: true });

  /** Call this when a payment, or the closing of a register, begins. Call the returned function when it has ended. */
  begin(): () => void {
    let isOver = false;
    this.payments$.next(this.payments$.value + 1);
    return () => {
      if (!isOver) this.payments$.next(this.payments$.value - 1);
      isOver = true;
    };
  }

  /** Resolves when no payment is in progress, which may be at once. */
  async whenOver(): Promise<void> {
    await firstValueFrom(this.payments$.pipe(filter((payments) => payments === 0)));
  }
}
