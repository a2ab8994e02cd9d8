import { computed, Service, signal } from '@angular/core';

/**
 * Tells whether a quotation is being loaded into the cart. This begins when the cashier taps "Convert to invoice" and
 * ends when the quotation is in the cart or can't be loaded; the questions to the cashier in between are included.
 * Products that are scanned in the meantime have to wait until the quotation is in the cart:
 *
 *     await quotation.whenOver();
 */
@Service()
export class QuotationUnderWay {
  private readonly stages = signal<readonly Promise<unknown>[]>([]);
  readonly isOver = computed(() => this.stages().length === 0);

  /**
   * Treats the quotation as being loaded until `stage` settles. Start the next stage before the last one has ended, so
   * that there is no gap between them.
   */
  async track(stage: Promise<unknown>): Promise<void> {
    this.stages.update((others) => [...others, stage]);
    try {
      await stage;
    } finally {
      this.stages.update((all) => all.filter((other) => other !== stage));
    }
  }

  /** Waits until no quotation is being loaded. */
  async whenOver(): Promise<void> {
    while (!this.isOver()) await Promise.allSettled(this.stages());
  }
}
