/*
 * Tests the race between a sign-out and a read from storage that started before it.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { SecureStorageService } from '../storage/secure-storage-service';
import { SessionEvents } from './session-events';
import { SignedInUser } from './signed-in-user';

it('forgets the user at sign-out, even if the app is still loading the user’s data at that moment', async () => {
  const getItem = () => Promise.resolve('{"id":3}');
  TestBed.configureTestingModule({
    providers: [{ provide: SecureStorageService, useValue: { getItem } }],
  });
  const user = TestBed.inject(SignedInUser);
  await user.load();
  expect(user.current()?.id).toBe(3);

  // This read starts while the sign-out count is 0. The event raises it to 1, so load still
  // returns the user but no longer puts it into current.
  const late = user.load();
  TestBed.inject(SessionEvents).signedOut.next();
  await late;
  expect(user.current()).toBeNull();
});
