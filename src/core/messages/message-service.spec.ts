import { TestBed } from '@angular/core/testing';
import { provideIonicAngular } from '@ionic/angular/provide';
import { provideTranslateService } from '@ngx-translate/core';
import { beforeEach, expect, it, vi } from 'vitest';
import { SessionEvents } from '../session/session-events';
import { MessageService } from './message-service';

beforeEach(() => {
  TestBed.configureTestingModule({
    providers: [provideIonicAngular({ mode: 'md' }), provideTranslateService()],
  });
});

it('what stands until it is closed goes with its user, while a sign-out still says why', async () => {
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

it('a message lies above the buttons of a page, also when those get higher', async () => {
  const app = document.createElement('ion-app');
  app.style.cssText = 'position: fixed; inset: 0';
  const footer = document.createElement('ion-footer');
  footer.style.cssText = 'position: absolute; inset: auto 0 0; block-size: 60px';
  app.append(footer);
  document.body.append(app);
  await TestBed.inject(MessageService).success('Sale 51', 10_000);
  const gap = () => {
    const message = app.querySelector('ion-toast')?.shadowRoot?.querySelector('.toast-wrapper');
    return footer.getBoundingClientRect().top - (message?.getBoundingClientRect().bottom ?? NaN);
  };
  expect(gap()).toBeCloseTo(8, 0);
  footer.style.blockSize = '130px';
  await vi.waitFor(() => expect(gap()).toBeCloseTo(8, 0));
  app.remove();
});
