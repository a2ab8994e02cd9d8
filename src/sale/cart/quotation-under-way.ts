import { Service } from '@angular/core';

/**
 * Whether a quotation is on its way into the cart: from the tap on "Convert to invoice" until it is there, or
 * is known not to come, whatever is asked in between. What is sold meanwhile belongs into the cart of then:
 *
 *     await quotation.whenOver();
 */
@Service()
export class QuotationUnderWay {
  private readonly stages = new Set<Promise<unknown>>();

  /** The next stage begins before this one has ended. */
  async during(stage: Promise<unknown>): Promise<void> {
    this.stages.add(stage);
    try {
      await stage;
    } finally {
      this.stages.delete(stage);
    }
  }

  /** Settles at once while there is none. */
  async whenOver(): Promise<void> {
    while (this.stages.size > 0) await Promise.allSettled(this.stages);
  }
}
