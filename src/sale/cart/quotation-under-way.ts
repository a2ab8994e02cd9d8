import { computed, Service, signal } from '@angular/core';

/**
 * Whether a quotation is on its way into the cart: from the tap on "Convert to invoice" until it is there, or
 * is known not to come, whatever is asked in between. What is sold meanwhile belongs into the cart of then:
 *
 *     await quotation.whenOver();
 */
@Service()
export class QuotationUnderWay {
  private readonly stages = signal<readonly Promise<unknown>[]>([]);
  readonly isOver = computed(() => this.stages().length === 0);

  /** The next stage begins before this one has ended. */
  async during(stage: Promise<unknown>): Promise<void> {
    this.stages.update((others) => [...others, stage]);
    try {
      await stage;
    } finally {
      this.stages.update((all) => all.filter((other) => other !== stage));
    }
  }

  /** Settles at once while there is none. */
  async whenOver(): Promise<void> {
    while (!this.isOver()) await Promise.allSettled(this.stages());
  }
}
