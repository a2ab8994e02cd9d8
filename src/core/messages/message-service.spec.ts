import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { expect, it, vi } from 'vitest';
import { SessionEvents } from '../session/session-events';
import { MessageService } from './message-service';

it('what stands until it is closed goes with its user, while a sign-out still says why', async () => {
  TestBed.configureTestingModule({ providers: [provideTranslateService()] });
  const messages = TestBed.inject(MessageService);
  const shown = () => [...document.querySelectorAll('ion-toast')].map(({ message }) => message);
  await messages.normal('Sale 51', true, 10_000);
  await messages.errorList(['A payment isn’t finished: 50']);
  await messages.error('User is disabled.', 10_000);
  expect(shown()).toHaveLength(3);

  TestBed.inject(SessionEvents).signedOut.next();
  await vi.waitFor(() => expect(shown()).toEqual(['User is disabled.']));
  document.querySelectorAll('ion-toast').forEach((toast) => toast.remove());
});
