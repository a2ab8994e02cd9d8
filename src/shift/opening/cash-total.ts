import { signal } from '@angular/core';
import { calculateValue, type DenominationForm } from './cash-count';

/** How much cash is in the till: counted note by note, or typed. The latest of the two holds. */
export class CashTotal {
  readonly counts = signal<DenominationForm>({});
  readonly amount = signal<number | null>(0);

  count(counts: DenominationForm): void {
    this.counts.set(counts);
    this.amount.set(calculateValue(counts));
  }

  /** A typed amount stands for itself: the counts no longer explain it. */
  keepTyped(): void {
    this.counts.set({});
    this.amount.update((amount) => amount ?? 0);
  }
}
