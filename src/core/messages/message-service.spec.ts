import { TestBed } from '@angular/core/testing';
import { provideIonicAngular } from '@ionic/angular/provide';
import { ToastController } from '@ionic/angular/toast-controller';
import { provideTranslateService } from '@ngx-translate/core';
import { beforeEach, expect, it, vi } from 'vitest';
import { SessionEvents } from '../session/session-events';
import { MessageService } from './message-service';

beforeEach(() => {
  TestBed.configureTestingModule({
    providers: [provideIonicAngular({ mode: 'md' }), provideTranslateService()],
  });
});

it('closes open messages at sign-out, except for the error that explains the sign-out', async () => {
  const open = new Set<string>();
  const create = ({ message }: { readonly message: string }) => {
    const closed = Promise.withResolvers<undefined>();
    open.add(message);
    const dismiss = () => {
      open.delete(message);
      closed.resolve(undefined);
    };
    const toast = { present: () => undefined, dismiss, onDidDismiss: () => closed.promise };
    return Object.assign(document.createElement('div'), toast);
  };
  // Use a fake controller. With a real one, late messages from other tests would close the messages of this test.
  TestBed.overrideProvider(ToastController, { useValue: { create, getTop: () => undefined } });
  const messages = TestBed.inject(MessageService);
  await messages.normal('Sale 51', true, 10_000);
  await messages.errorList(['A payment']);
  await messages.error('User is disabled.', 10_000);
  expect(open.size).toBe(3);

  TestBed.inject(SessionEvents).signedOut.next();
  await vi.waitFor(() => expect([...open]).toEqual(['User is disabled.']));
});

it('keeps a message above the page’s buttons, even when they take up more space', async () => {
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
