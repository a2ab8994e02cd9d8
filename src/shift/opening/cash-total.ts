import { signal } from '@angular/core';
import { calculateValue, type DenominationForm } from './cash-count';

/**
 * The amount of cash in a register. The user either counts notes and coins or types the amount; the latest input
 * counts.
 */
export class CashTotal {
  readonly counts = signal<DenominationForm>({});
  readonly amount = signal<number | null>(0);

  count(counts: DenominationForm): void {
    this.counts.set(counts);
    this.amount.set(calculateValue(counts));
  }

  /**
   * Keeps an amount that the user has typed. Clears the counted notes and coins, because their total may differ from
   * it.
   */
  useTypedAmount(): void {
    this.counts.set({});
    this.amount.update((amount) => amount ?? 0);
  }
}
