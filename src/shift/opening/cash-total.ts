import { signal } from '@angular/core';
import { calculateValue, type DenominationForm } from './cash-count';

/**
 * An amount that the cashier enters in one of two ways: by typing it, or by counting notes and coins. The latest input
 * replaces the earlier one.
 */
export class CashTotal {
  readonly counts = signal<DenominationForm>({});
  readonly amount = signal<number | null>(0);

  count(counts: DenominationForm): void {
    this.counts.set(counts);
    this.amount.set(calculateValue(counts));
  }

  /**
   * Call this when the user has typed an amount. It clears the counted notes and coins, because their total may differ
   * from the typed amount. An empty amount becomes 0.
   */
  useTypedAmount(): void {
    this.counts.set({});
    this.amount.update((amount) => amount ?? 0);
  }

  clear(): void {
    this.counts.set({});
    this.amount.set(null);
  }
}
