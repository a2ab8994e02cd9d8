/*
 * Checks the time limit on the storage warning with a faked clock. The storage service is the real
 * one, so the test can emit `overflowed` itself, and a mock in place of the message service counts
 * the warnings.
 */
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { afterEach, expect, it, vi } from 'vitest';
import { MessageService } from '../../core/messages/message-service';
import { StorageService } from '../../core/storage/storage-service';
import { DeviceMessages } from './device-messages';

afterEach(() => vi.useRealTimers());

it('tells the user at most once a minute that the device has no storage space left', () => {
  // `watchStorage` measures its quiet time with `performance.now()`, so the clock must be faked
  // before the first overflow.
  vi.useFakeTimers();
  const error = vi.fn();
  TestBed.configureTestingModule({
    providers: [provideTranslateService(), { provide: MessageService, useValue: { error } }],
  });
  const { overflowed } = TestBed.inject(StorageService);
  TestBed.inject(DeviceMessages).watchStorage();

  // The overflows happen at 0, 59, 61 and 62 seconds. The first starts a quiet minute, and the one
  // at 61 seconds starts another.
  const messagesAfter = [0, 59_000, 2_000, 1_000].map((pause) => {
    vi.advanceTimersByTime(pause);
    overflowed.next();
    return error.mock.calls.length;
  });
  expect(messagesAfter).toEqual([1, 1, 2, 2]);
});
