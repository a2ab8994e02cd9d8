/*
 * Runs `TerminalBinding` with fakes for the phone's terminal plugin, the terminal list and the
 * token request. The fakes succeed by default, and a test makes single calls fail or answer
 * differently. The storage services are the real ones, so the tests can compare the thrown step
 * and `state` with what is still stored afterwards.
 */
import { HttpErrorResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { of, throwError } from 'rxjs';
import { beforeEach, expect, it, vi } from 'vitest';
import { type NearpaySetupResult, SoftPos } from '../../platform/device/soft-pos';
import { providePlatform } from '../../platform/platform';
import { ApiService, type Terminal } from '../back-end/api-service';
import { expectInConsole } from '../console.testing';
import { ANSWER_LIMIT_MS } from '../http/answer-of';
import { SessionEvents } from '../session/session-events';
import { PosSettingsService } from '../settings/pos-settings-service';
import { SecureStorageService } from '../storage/secure-storage-service';
import { LocalKey, SecureKey } from '../storage/storage-keys';
import { TerminalBinding } from './terminal-binding';

const free: Terminal = { id: 7, tid: '10000007', is_connected: false };
const plugin = {
  initNearpay: vi.fn(() => Promise.resolve({ status: true })),
  logoutNearpay: vi.fn(() => Promise.resolve({ status: true })),
  setupNearpay: vi.fn((): Promise<NearpaySetupResult> => Promise.resolve({ isSetupComplete: true })),
};
const getTerminals = vi.fn(() => of({ terminals: [{ ...free, is_connected: true }] }));
const getnearpayToken = vi.fn(() => of({ token: 'fresh' }));

/**
 * A missing entry is read as the JSON text `null`, so "nothing stored" can be checked with
 * `toBeNull`.
 */
const stored = () => JSON.parse(localStorage.getItem(LocalKey.connectedTerminal) ?? 'null') as unknown;
const storedToken = () => TestBed.inject(SecureStorageService).getItem(SecureKey.JwtToken);

let binding: TerminalBinding;
beforeEach(async () => {
  localStorage.clear();
  vi.clearAllMocks();
  TestBed.configureTestingModule({
    providers: [
      providePlatform(),
      { provide: SoftPos, useValue: plugin },
      { provide: ApiService, useValue: { getTerminals } },
      { provide: PosSettingsService, useValue: { getnearpayToken } },
    ],
  });
  // `tokenOf` prefers a stored token to a new request, so a token left over from another test
  // would change the path that the code takes.
  await TestBed.inject(SecureStorageService).clearStorage();
  binding = TestBed.inject(TerminalBinding);
});

it('stores a card terminal when it is connected, and deletes it when it is disconnected', async () => {
  await binding.connect(free);
  expect(stored()).toEqual({ ...free, is_connected: true });
  expect(await storedToken()).toBe('fresh');
  expect(binding.state()).toBe('connected');

  // `connect` has left its token in the secure storage, so `disconnect` initialises the terminal
  // with that token instead of requesting a new one.
  await binding.disconnect();
  expect(stored()).toBeNull();
  expect(await storedToken()).toBeNull();
  expect(binding.state()).toBe('disconnected');
});

// The failures follow the order of the steps in `connect`: token request, token, init, logout,
// setup. Each fake fails for one call only, so the next attempt gets past that step and reaches
// the following one.
it('if a card terminal can’t be connected, the error names the step that has failed', async () => {
  const refusal = new HttpErrorResponse({ status: 404, error: { message: 'Not yours.' } });
  getnearpayToken.mockReturnValueOnce(throwError(() => refusal));
  await expect(binding.connect(free)).rejects.toMatchObject({
    step: 'tokenRequest',
    answer: { status: 404, msg: 'Not yours.' },
  });
  const noNetwork = new HttpErrorResponse({ status: 0, error: new TypeError('Failed to fetch') });
  getnearpayToken.mockReturnValueOnce(throwError(() => noNetwork));
  await expect(binding.connect(free)).rejects.toMatchObject({
    step: 'tokenRequest',
    answer: { status: 0, msg: undefined },
  });
  // The request itself succeeds here, but an empty token counts as a failure of its own, with the
  // step `token`.
  getnearpayToken.mockReturnValueOnce(of({ token: '' }));
  await expect(binding.connect(free)).rejects.toMatchObject({ step: 'token' });
  plugin.initNearpay.mockResolvedValueOnce({ status: false });
  await expect(binding.connect(free)).rejects.toMatchObject({ step: 'init' });
  plugin.logoutNearpay.mockRejectedValueOnce(new Error('No plugin'));
  await expect(binding.connect(free)).rejects.toMatchObject({ step: 'logout', answer: { msg: 'No plugin' } });
  plugin.setupNearpay.mockResolvedValueOnce({ error_type: 'NotInstalled' });
  await expect(binding.connect(free)).rejects.toMatchObject({ step: 'setup' });
  // `connect` stores the terminal only after the setup has succeeded, so none of the failed
  // attempts leaves an entry.
  expect(stored()).toBeNull();
});

it('stops waiting for a card terminal that never answers', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  try {
    plugin.initNearpay.mockReturnValueOnce(new Promise(() => undefined));
    // The `catch` is attached at once and turns the rejection into a value. The promise can then
    // reject while the test is busy with the clock, without being reported as unhandled.
    const started = binding.prepareTerminal(free.tid).catch((error: unknown) => error);
    // The token is requested and stored before the plugin is called. The time limit for the
    // plugin's answer starts only with that call, so moving the clock earlier would miss it.
    await vi.waitUntil(() => plugin.initNearpay.mock.calls.length > 0);
    vi.advanceTimersByTime(ANSWER_LIMIT_MS);
    expect(await started).toMatchObject({ step: 'init' });
  } finally {
    // Runs even if the expectation fails, so that the fake clock doesn't leak into later tests.
    vi.useRealTimers();
  }
});

it('if a card terminal can’t be disconnected, the app remembers it for another try, but forgets it at the sign-out', async () => {
  expectInConsole('The card terminal could not be disconnected.');
  await binding.connect(free);
  // The refusal has to last for more than one call, because both `disconnect` and `release` try to
  // log out.
  plugin.logoutNearpay.mockResolvedValue({ status: false });
  await expect(binding.disconnect()).rejects.toMatchObject({ step: 'logout' });
  expect(stored()).not.toBeNull();

  await binding.release();
  expect(stored()).toBeNull();
  // `vi.clearAllMocks` clears the recorded calls but keeps this implementation, so the refusal has
  // to be replaced here for the tests that follow.
  plugin.logoutNearpay.mockResolvedValue({ status: true });
});

it('forgets a card terminal if it can’t be reconnected because another device is using it', async () => {
  await binding.connect(free);
  // A failed setup sets `state` to `disconnected` but leaves the terminal stored. That is why the
  // next `reconnect` can succeed without a new `connect`.
  plugin.setupNearpay.mockResolvedValueOnce({ error_type: 'GeneralFailure' });
  await expect(binding.reconnect()).rejects.toMatchObject({ step: 'setup' });
  expect(binding.state()).toBe('disconnected');
  await binding.reconnect();
  expect(binding.state()).toBe('connected');

  // If the terminal doesn't answer, for example because there is no network, the phone can't know whether another
  // device is using the terminal. So the terminal has to stay assigned to the phone.
  plugin.initNearpay.mockRejectedValueOnce(new Error('No network'));
  await expect(binding.reconnect()).rejects.toMatchObject({ step: 'init' });
  expect(stored()).not.toBeNull();

  // This time the terminal does answer, with a refusal. `reconnect` deletes the stored terminal,
  // and the call after it already stops at the step `stored`.
  plugin.initNearpay.mockResolvedValueOnce({ status: false });
  await expect(binding.reconnect()).rejects.toMatchObject({ step: 'init' });
  expect(stored()).toBeNull();
  await expect(binding.reconnect()).rejects.toMatchObject({ step: 'stored' });
});

it('treats a card terminal as disconnected if the back end reports that it is no longer connected', async () => {
  expectInConsole('The app could not check whether the card terminal is still connected.');
  await binding.connect(free);
  // The answer is merged over the stored terminal, so `is_connected` changes from `true` to
  // `false` and the entry equals `free` again.
  getTerminals.mockReturnValueOnce(of({ terminals: [free] }));
  await binding.check();
  expect(binding.state()).toBe('disconnected');
  expect(stored()).toEqual(free);

  const checked = binding.check();
  // `check` has already read the old ID and is waiting for the answer. When the answer arrives,
  // the stored ID is a different one, so `check` drops the answer instead of overwriting the new
  // terminal.
  localStorage.setItem(LocalKey.connectedTerminal, '{"tid":"another"}');
  await checked;
  expect(stored()).toEqual({ tid: 'another' });

  getTerminals.mockReturnValueOnce(throwError(() => new Error('No network')));
  await binding.check();
  expect(binding.state()).toBe('disconnected');
});

it('logs out from the card terminal if the user signs out while the terminal is being connected', async () => {
  // The sign-out arrives in the middle of the setup and raises `signIns` from 0 to 1. `connect`
  // noted 0 at its start, so it logs out instead of storing the terminal.
  plugin.setupNearpay.mockImplementationOnce(() => {
    TestBed.inject(SessionEvents).signedOut.next();
    return Promise.resolve({ isSetupComplete: true });
  });
  await binding.connect(free);
  expect(stored()).toBeNull();
  // The first logout is the one that precedes each setup, and the second undoes the connection
  // after the sign-out.
  expect(plugin.logoutNearpay).toHaveBeenCalledTimes(2);
});
