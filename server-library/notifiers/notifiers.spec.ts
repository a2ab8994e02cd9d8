/*
 * Tests the chat and e-mail notifiers with clients that are kept in memory, so that nothing is
 * sent. Both services log errors instead of throwing them. For this reason, each test gets a fresh
 * spy on `console.error`, which keeps the output quiet and lets the tests check what was logged.
 */
import { afterEach, beforeEach, expect, it, vi, type MockInstance } from 'vitest';
import { EmailService, type Email } from './email-service';
import { SlackService, type TopicClient } from './slack-service';

let log: MockInstance<typeof console.error>;
beforeEach(() => {
  log = vi.spyOn(console, 'error').mockReturnValue();
});
afterEach(() => vi.restoreAllMocks());

/** Fake message topics that are kept in memory. Topics whose name starts with "broken" can't be created. */
class Topics implements TopicClient {
  readonly subscriptions: [topic: string, endpoint: string][] = [];
  readonly messages: [topic: string, message: string][] = [];

  createTopic(name: string) {
    return Promise.resolve(name.startsWith('broken') ? undefined : `arn:${name}`);
  }
  listSubscriptions(topic: string) {
    return Promise.resolve(this.subscriptions.filter(([name]) => name === topic).map(([, to]) => to));
  }
  subscribe(topic: string, _protocol: 'HTTPS', endpoint: string) {
    return Promise.resolve(this.subscriptions.push([topic, endpoint]));
  }
  publish(topic: string, message: string) {
    // `push` returns the new length, which is at least 1. `sendMessage` converts this result to a
    // boolean, so it counts as a success.
    return Promise.resolve(this.messages.push([topic, message]));
  }
}

const channel = (name: string) => ({ name, subscriptionEndpoint: `https://chat.test/${name}` });

it('sends messages only to chat channels whose message topic has been created', async () => {
  const topics = new Topics();
  const channels = [channel('sales'), channel('broken'), channel('stock')];
  const service = new SlackService({ channels, environment: 'live' }, topics);
  // Before `initialize`, the service knows no topics, so even a configured channel fails.
  expect(await service.sendMessage('sales', 'too early')).toBe(false);
  await service.initialize();
  // The second call finds the endpoint among the topic's subscriptions and doesn't subscribe it
  // again.
  await service.initialize();
  expect(topics.subscriptions).toEqual([['arn:sales-live', 'https://chat.test/sales']]);
  expect(await service.sendMessage('sales', 'Hello')).toBe(true);
  // The error for "broken" ends the loop in `initialize`, so "stock", which comes after it, never
  // gets a topic.
  expect(await service.sendMessage('stock', 'Hello')).toBe(false);
  expect(topics.messages).toEqual([['arn:sales-live', 'Environment: live\n\nHello']]);
  expect(log.mock.calls.at(-1)?.join('')).toContain('Topic not found for channel stock');

  // In the "test" environment, `sendMessage` returns true before it looks for a topic. It
  // therefore succeeds without `initialize`, and the number of messages stays at 1.
  const quiet = new SlackService({ channels, environment: 'test' }, topics);
  expect(await quiet.sendMessage('sales', 'Hello')).toBe(true);
  expect(topics.messages).toHaveLength(1);
});

it("sends an e-mail as plain text, and logs an error instead of throwing it if the e-mail can't be sent", async () => {
  const sent: Email[] = [];
  const options = { sourceEmail: 'shop@example.com', region: 'me-south-1' };
  const service = new EmailService(options, { send: (email) => Promise.resolve(sent.push(email)) });
  expect(await service.sendEmail(['a@example.com'], 'Text', 'Subject')).toBe(1);
  expect(sent).toEqual([
    { source: 'shop@example.com', to: ['a@example.com'], cc: [], subject: 'Subject', text: 'Text' },
  ]);
  const down = new EmailService(options, { send: () => Promise.reject(new Error('down')) });
  expect(await down.sendEmail(['a@example.com'], 'Text', 'Subject')).toBeUndefined();
  // The one logged error comes from the rejected e-mail; the first e-mail logged nothing.
  expect(log).toHaveBeenCalledOnce();
});
