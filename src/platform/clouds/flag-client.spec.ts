/*
 * Tests how the flag client chooses between stored flags and the answers of the service. A
 * replaced `fetch` plays the service, but `localStorage` is really used, so a client starts with
 * what an earlier one has stored. It is therefore emptied before each test.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { LocalFlagClient, type FlagUser } from './flag-client';
import { LocalCloudEvents } from './local-cloud-events';

const sara: FlagUser = { key: 'sara@shop.example', anonymous: false };
const omar: FlagUser = { key: 'omar@shop.example', anonymous: false };

beforeEach(() => {
  localStorage.clear();
  TestBed.configureTestingModule({ providers: [LocalCloudEvents] });
});
afterEach(() => vi.restoreAllMocks());

it('until new feature flags are loaded, uses the stored flags if they belong to the signed-in user', async () => {
  serviceAnswers({ newer: true });
  await startedFor(sara).whenReady();

  vi.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Failed to fetch'));
  const offline = startedFor(sara);
  expect(offline.value('newer', false)).toBe(true);
  await expect(offline.whenReady()).rejects.toThrow('Failed to fetch');
  expect(offline.value('newer', false)).toBe(true);
  expect(startedFor(omar).value('newer', false)).toBe(false);

  // Without its last three characters, the copy ends in `"newer":tru`, which isn't valid JSON, so
  // the default value applies.
  const copy = localStorage.getItem('featureFlags') ?? '';
  localStorage.setItem('featureFlags', copy.slice(0, -3));
  expect(startedFor(sara).value('newer', false)).toBe(false);
});

it('tells listeners about a feature flag only when its value changes for the current user', async () => {
  serviceAnswers({ newer: true });
  const client = startedFor(sara);
  const values: boolean[] = [];
  client.onChange('newer', (value) => values.push(value));
  await client.whenReady();

  let answerLate = (_response: Response): void => undefined;
  vi.spyOn(globalThis, 'fetch').mockReturnValue(new Promise((resolve) => (answerLate = resolve)));
  const late = client.identify(sara);
  // The request for `sara` already holds the pending promise, so this answer only reaches `omar`.
  serviceAnswers({ newer: false });
  await client.identify(omar);
  answerLate(Response.json({ newer: true }));
  await late;

  // Switching to `omar`, who has no stored flags, reports `false`. The late `true` is dropped,
  // because the key of `sara` is no longer the current one.
  expect(values).toEqual([true, false]);
  expect(client.value('newer', true)).toBe(false);
});

function startedFor(user: FlagUser): LocalFlagClient {
  const client = TestBed.runInInjectionContext(() => new LocalFlagClient());
  client.start('local', user);
  return client;
}

function serviceAnswers(flags: Record<string, boolean>): void {
  // Each call needs a new `Response`, because a body can be read only once.
  vi.spyOn(globalThis, 'fetch').mockImplementation(() => Promise.resolve(Response.json(flags)));
}
