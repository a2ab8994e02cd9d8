/*
 * Checks with work that logs its steps that `PaperQueue` keeps the order, drops a duplicate and
 * carries on after a failure.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { CommonService } from '../../core/common-service';
import { PaperQueue } from './paper-queue';

it('prints all that was asked for, each once, one after the other, though one fails', async () => {
  vi.spyOn(console, 'error').mockReturnValueOnce();
  const failureMessage = vi.fn(() => Promise.resolve());
  TestBed.configureTestingModule({
    providers: [{ provide: CommonService, useValue: { failureMessage } }],
  });
  const queue = TestBed.runInInjectionContext(() => new PaperQueue());
  const steps: string[] = [];
  const print = (id: number) =>
    queue.add(id, async () => {
      steps.push(`${id} begins`);
      // Yields once in the middle, so that overlapping work would show up as mixed steps.
      await Promise.resolve();
      if (id === 2) throw new Error('No paper.');
      steps.push(`${id} ends`);
    });
  // All four calls are made before any work ends, so the second 2 finds the first still waiting.
  await Promise.all([1, 2, 2, 3].map(print));
  expect(steps).toEqual(['1 begins', '1 ends', '2 begins', '3 begins', '3 ends']);
  expect([failureMessage.mock.calls.length, queue.has(3)]).toEqual([1, false]);
  await print(3);
  // Five steps from before plus two: a finished document can be queued again.
  expect(steps).toHaveLength(7);
});
