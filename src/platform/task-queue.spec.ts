/*
 * Holds the first task open to show that the queue starts nothing else meanwhile, then checks that
 * a failure doesn't stop the next task.
 */
import { expect, it } from 'vitest';
import { TaskQueue } from './task-queue';

it('runs tasks one at a time in the order in which they were added, even if one of them fails', async () => {
  const queue = new TaskQueue();
  const log: string[] = [];
  // Turns a rejection into a value, so that `Promise.all` can return the error among the names.
  const add = (name: string, work: Promise<unknown>) =>
    queue
      .add(async () => {
        log.push(`${name} begins`);
        await work;
        log.push(`${name} ends`);
        return name;
      })
      .catch((error: unknown) => error);
  const slow = Promise.withResolvers<undefined>();
  const failure = new Error('No room.');

  const results = [
    add('slow', slow.promise),
    add(
      'failed',
      slow.promise.then(() => Promise.reject(failure)),
    ),
    add('quick', Promise.resolve()),
  ];
  // The timer fires after pending microtasks, so the other tasks had their chance to begin.
  await new Promise((resolve) => setTimeout(resolve));
  expect(log).toEqual(['slow begins']);

  slow.resolve(undefined);
  expect(await Promise.all(results)).toEqual(['slow', failure, 'quick']);
  expect(log).toEqual(['slow begins', 'slow ends', 'failed begins', 'quick begins', 'quick ends']);
});
