import { inject, signal } from '@angular/core';
import { CommonService } from '../../core/common-service';

/**
 * Brings documents to the paper, or to another app, one after the other. Another tap on one that waits doesn't
 * count. To be created where a service injects what it needs.
 */
export class PaperQueue {
  private readonly common = inject(CommonService);
  private readonly waiting = signal<readonly number[]>([]);
  private last: Promise<void> = Promise.resolve();

  has(documentId: number): boolean {
    return this.waiting().includes(documentId);
  }

  /** Settles once the work has ended, or has failed and the user knows. */
  async add(documentId: number, work: () => Promise<void>): Promise<void> {
    if (this.has(documentId)) return;
    this.waiting.update((ids) => [...ids, documentId]);
    this.last = this.last.then(() => this.run(documentId, work));
    await this.last;
  }

  private async run(documentId: number, work: () => Promise<void>): Promise<void> {
    try {
      await work();
    } catch (error) {
      console.error(`Document ${documentId} can’t be printed or shared.`, error);
      void this.common.failureMessage();
    } finally {
      this.waiting.update((ids) => ids.filter((id) => id !== documentId));
    }
  }
}
