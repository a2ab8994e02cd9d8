import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { expect, it, vi } from 'vitest';
import { SessionEvents } from '../session/session-events';
import { MessageService } from './message-service';

it('what stands until it is closed goes with its user, while a sign-out still says why', async () => {
  TestBed.configureTestingModule({ providers: [provideTranslateService()] });
  const messages = TestBed.inject(MessageService);
  const texts = ['Sale 51', 'A payment isn’t finished: 50', 'User is disabled.'] as const;
  // Other tests may have left theirs.
  const shown = () => {
    const all = Array.from(document.querySelectorAll('ion-toast'), ({ message }) => message);
    return texts.filter((text) =>
      all.some((message) => typeof message === 'string' && message.includes(text)),
    );
  };
  await messages.normal(texts[0], true, 10_000);
  await messages.errorList([texts[1]]);
  await messages.error(texts[2], 10_000);
  expect(shown()).toEqual(texts);

  TestBed.inject(SessionEvents).signedOut.next();
  await vi.waitFor(() => expect(shown()).toEqual([texts[2]]));
  document.querySelectorAll('ion-toast').forEach((toast) => toast.remove());
});
