import { Service } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { BehaviorSubject, filter, firstValueFrom, map } from 'rxjs';

/**
 * Whether a customer is paying, or a register is being closed. Whatever would take the page away from the
 * cashier (a lock, a closed register, a refused sign-in, a lost right, a sign-out in another tab) waits until
 * that has ended:
 *
 *     await payment.whenOver();
 */
@Service()
export class PaymentUnderWay {
  private readonly payments$ = new BehaviorSubject(0);

  readonly isUnderWay = toSignal(this.payments$.pipe(map((payments) => payments > 0)), { requireSync: true });

  /** Called when the payment page opens; the function that it returns is called when the page has closed. */
  begin(): () => void {
    let isOver = false;
    this.payments$.next(this.payments$.value + 1);
    return () => {
      if (!isOver) this.payments$.next(this.payments$.value - 1);
      isOver = true;
    };
  }

  /** Settles at once while nobody pays. */
  async whenOver(): Promise<void> {
    await firstValueFrom(this.payments$.pipe(filter((payments) => payments === 0)));
  }
}
