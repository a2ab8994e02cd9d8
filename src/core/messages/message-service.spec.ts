/*
 * Checks in a real document how toast messages close, escape their text and follow the page
 * layout. The first test replaces `ToastController` with a fake, while the others render real
 * Ionic overlays and read their DOM. The three layout tests share one document, so each adds its
 * own `ion-app`, into which Ionic puts the toast, and removes it at the end. This also disconnects
 * the toast, which makes `placeMessage` stop its timer.
 */
import { TestBed } from '@angular/core/testing';
import { provideIonicAngular } from '@ionic/angular/provide';
import { ToastController } from '@ionic/angular/toast-controller';
import { provideTranslateService } from '@ngx-translate/core';
import { beforeEach, expect, it, vi } from 'vitest';
import { SessionEvents } from '../session/session-events';
import { AlertService } from './alert-service';
import { MessageService } from './message-service';

beforeEach(() => {
  TestBed.configureTestingModule({
    providers: [provideIonicAngular({ mode: 'md' }), provideTranslateService()],
  });
});

it('closes open messages at sign-out, except for the error that explains the sign-out', async () => {
  const open = new Set<string>();
  const create = ({ message }: { readonly message: string }) => {
    // `closeAtSignOut` keeps its subscription until `onDidDismiss` resolves, so this promise must
    // resolve when the toast is dismissed.
    const closed = Promise.withResolvers<undefined>();
    open.add(message);
    const dismiss = () => {
      open.delete(message);
      closed.resolve(undefined);
    };
    const toast = { present: () => undefined, dismiss, onDidDismiss: () => closed.promise };
    // The toast must be a real element, because `present` adds a click listener to it. A plain
    // `div` has no shadow root, so `placeMessage` returns before it measures anything or starts a
    // timer.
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
  // `normal` and `errorList` pass their toasts to `closeAtSignOut`, but `error` doesn't, so only
  // its text remains.
  await vi.waitFor(() => expect([...open]).toEqual(['User is disabled.']));
});

it('messages and alerts show a name that contains HTML as text', async () => {
  const name = 'Tea <b>green</b>';
  await TestBed.inject(MessageService).errorList([name]);
  const message = document.querySelector('#error-toast')?.shadowRoot?.querySelector('.toast-message');
  expect(message?.innerHTML).toBe('<p><bdi>Tea &lt;b&gt;green&lt;/b&gt;</bdi></p>');

  await TestBed.inject(AlertService).showAlert({ message: name, buttons: [] });
  const alert = document.querySelector('ion-alert');
  // If the name were parsed as HTML, the text content would be "Tea green".
  expect(alert?.querySelector('.alert-message')?.textContent).toBe(name);
  await alert?.dismiss();
});

it('an open message moves up when the footer below it becomes taller', async () => {
  const app = document.createElement('ion-app');
  app.style.cssText = 'position: fixed; inset: 0';
  const footer = document.createElement('ion-footer');
  footer.style.cssText = 'position: absolute; inset: auto 0 0; block-size: 60px';
  app.append(footer);
  document.body.append(app);
  await TestBed.inject(MessageService).success('Sale 51', 10_000);
  // If the toast is missing, the result is `NaN`, which fails the expectations below.
  const gap = () => {
    const message = app.querySelector('ion-toast')?.shadowRoot?.querySelector('.toast-wrapper');
    return footer.getBoundingClientRect().top - (message?.getBoundingClientRect().bottom ?? NaN);
  };
  expect(gap()).toBeCloseTo(8, 0);
  // The lower edge of the message must rise by 70 px, from 68 to 138 px above the window's bottom.
  // `placeMessage` sees the change at its next periodic check, so the test has to wait.
  footer.style.blockSize = '130px';
  await vi.waitFor(() => expect(gap()).toBeCloseTo(8, 0));
  app.remove();
});

it('a message over a page title is as wide as the title, and gets its normal width back on a page without a title', async () => {
  const app = document.createElement('ion-app');
  app.style.cssText = 'position: fixed; inset: 0';
  const title = document.createElement('h1');
  title.style.cssText = 'inline-size: 120px; block-size: 56px; margin: 0';
  title.dataset.messages = '';
  app.append(title);
  document.body.append(app);
  await TestBed.inject(MessageService).success('The sale S20270102-153 has been completed', 10_000);
  const width = () =>
    app.querySelector('ion-toast')?.shadowRoot?.querySelector('.toast-wrapper')?.clientWidth ?? NaN;
  expect(width()).toBeLessThanOrEqual(120);
  title.remove();
  await vi.waitFor(() => expect(width()).toBeGreaterThan(200));
  app.remove();
});

it('moves an open message from the dialog to the page when the dialog closes', async () => {
  const app = document.createElement('ion-app');
  app.style.cssText = 'position: fixed; inset: 0';
  // `findPlace` recognises an open dialog by `aria-hidden` on the page. It then takes the last
  // visible marked element, so the modal must come after `main`.
  app.innerHTML = `<main aria-hidden="true"><p data-messages style="margin: 300px 0 0; height: 60px">Cart</p></main>
    <ion-modal style="display: block; position: fixed; inset: 0">
      <header style="height: 60px"><h2 data-messages style="margin: 0; height: 60px">Payment</h2></header>
    </ion-modal>`;
  document.body.append(app);
  await TestBed.inject(MessageService).error('Refused', 10_000);
  const top = () =>
    app.querySelector('ion-toast')?.shadowRoot?.querySelector('.toast-wrapper')?.getBoundingClientRect().top;
  await vi.waitFor(() => expect(top()).toBeLessThan(60));
  // The modal stays visible here, as it does while a dialog is closing. The message must still
  // move to the paragraph, which starts at 300 px.
  app.querySelector('main')?.removeAttribute('aria-hidden');
  await vi.waitFor(() => expect(top()).toBeGreaterThanOrEqual(300));
  app.remove();
});
