/*
 * Tests `OverlayService` with real Ionic elements in the document. Each test opens `Question`,
 * picks up its `OverlayRef` from the shared list `shown`, and closes the overlay through it. The
 * tests then check the returned result, the state of the service, the history or the element at a
 * point of the screen. Overlays open asynchronously, so a test has to wait for the right stage
 * before its next step.
 */
import { Location } from '@angular/common';
import { provideLocationMocks } from '@angular/common/testing';
import { Component, inject, input, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter, Router, withRouterConfig } from '@angular/router';
import { LoadingController } from '@ionic/angular/loading-controller';
import { provideIonicAngular } from '@ionic/angular/provide';
import { provideTranslateService } from '@ngx-translate/core';
import { beforeEach, expect, it, vi } from 'vitest';
import { PATIENCE_MS } from '../../core/timing/eventually.testing';
import { OverlayFrameComponent } from './overlay-frame-component';
import { OverlayRef } from './overlay-ref';
import { OverlayService } from './overlay-service';

@Component({
  selector: 'app-question',
  template: '<app-overlay-frame [heading]="question()"><button mainAction>Yes</button></app-overlay-frame>',
  imports: [OverlayFrameComponent],
})
class Question {
  /**
   * The type argument makes `ResultOf<Question>` a number, so the tests can close with a number
   * and compare the answer.
   */
  readonly overlay = inject<OverlayRef<number>>(OverlayRef);
  readonly question = input('');

  /**
   * Runs once for each created component, so the length of `shown` also tells how many overlays
   * were really built.
   */
  constructor() {
    shown.push(this.overlay);
  }
}

let shown: OverlayRef<number>[];
let overlays: OverlayService;

beforeEach(() => {
  shown = [];
  // `useSetInputAPI` lets Ionic set signal inputs such as `question`. With `computed`, the router
  // moves the browser back to the right history entry after a cancelled navigation, which the test
  // of the Back button relies on.
  TestBed.configureTestingModule({
    providers: [
      provideIonicAngular({ animated: false, useSetInputAPI: true }),
      provideTranslateService(),
      provideRouter(
        [{ path: '**', children: [] }],
        withRouterConfig({ canceledNavigationResolution: 'computed' }),
      ),
      provideLocationMocks(),
    ],
  });
  overlays = TestBed.inject(OverlayService);
});

/**
 * Counts from 0 in the order of creation. The component exists before its overlay is visible, so
 * tests that need a visible overlay also wait for `shown` or for a class in the document.
 */
async function overlay(index: number): Promise<OverlayRef<number>> {
  return vi.waitUntil(() => shown[index], PATIENCE_MS);
}

it('a double tap on a button opens only one dialog', async () => {
  // The second call comes while `Question` is still in the service's `opening` set, so it returns
  // `undefined` without creating anything.
  const answers = Promise.all([
    overlays.openSheet(Question, { inputs: { question: 'How many?' } }),
    overlays.openSheet(Question),
  ]);
  const first = await overlay(0);
  await vi.waitUntil(
    () => document.querySelector('ion-modal')?.shadowRoot?.querySelector('[aria-label="How many?"]'),
    PATIENCE_MS,
  );
  await first.close(3);
  expect(await answers).toEqual([3, undefined]);
  expect(shown).toHaveLength(1);
});

it('closes a dialog even if a popover is open above it', async () => {
  const below = overlays.openDialog(Question);
  const first = await overlay(0);
  // The service ignores a request for a component that it is still opening, and the popover shows
  // the same component.
  await vi.waitUntil(() => document.querySelector('ion-modal.show-modal'), PATIENCE_MS);
  const above = overlays.openPopover(Question);
  const second = await overlay(1);
  await first.close(1);
  expect(await below).toBe(1);
  await second.close(2);
  expect(await above).toBe(2);
});

it('lets the user scroll the page again after two overlays have closed at the same time', async () => {
  void overlays.openDialog(Question);
  const below = await overlay(0);
  await vi.waitUntil(() => document.querySelector('ion-modal.show-modal'), PATIENCE_MS);
  void overlays.openPopover(Question);
  const above = await overlay(1);
  await above.shown;
  await Promise.all([above.close(), below.close()]);
  await vi.waitUntil(() => !document.querySelector('ion-modal, ion-popover'), PATIENCE_MS);
  expect(document.body.classList).not.toContain('backdrop-no-scroll');
});

it('reports whether an open dialog is waiting for the user or busy with a task', async () => {
  const states = [overlays.inFront()];
  const answer = overlays.openDialog(Question);
  // Already "question", although no element exists yet: `open` first adds the component's class as
  // a placeholder.
  states.push(overlays.inFront());
  const dialog = await overlay(0);
  await dialog.shown;
  const isWorking = signal(true);
  dialog.beBusyWhile(isWorking);
  const isIdle = overlays.whenIdle();
  states.push(overlays.inFront());
  // Created in advance, so that `present` can follow the end of the dialog's work without a wait
  // in between.
  const loader = await TestBed.inject(LoadingController).create({});
  isWorking.set(false);
  await loader.present();
  // The dialog's work is done, but the loader is now the topmost overlay, and a loader counts as
  // busy.
  states.push(overlays.inFront());
  await loader.dismiss();
  await isIdle;
  states.push(overlays.inFront());
  void dialog.close();
  await answer;
  states.push(overlays.inFront());
  expect(states).toEqual(['nothing', 'question', 'busy', 'busy', 'question', 'nothing']);
});

it('a dialog can prevent the user from cancelling it', async () => {
  const answer = overlays.openDialog(Question);
  const dialog = await overlay(0);
  const mayLeave = vi.fn(() => false);
  dialog.setLeaveGuard(mayLeave);
  await vi.waitUntil(() => document.querySelector('ion-modal.show-modal'), PATIENCE_MS);
  // `cancel` dismisses without the role "done", so the guard is asked and its `false` keeps the
  // dialog open. `close` below passes that role, so the guard's call count stays at one.
  await dialog.cancel();
  expect(mayLeave).toHaveBeenCalledOnce();
  expect(document.querySelector('ion-modal.show-modal')).toBeTruthy();

  await dialog.close(5);
  expect(await answer).toBe(5);
  expect(mayLeave).toHaveBeenCalledOnce();
});

it('when a dialog is open, the browser’s Back button closes the dialog instead of leaving the page', async () => {
  const router = TestBed.inject(Router);
  const location = TestBed.inject(Location);
  // Without this listener, the router wouldn't hear of `location.back()`, and the service closes
  // the dialog in response to the router's event.
  router.setUpLocationChangeListener();
  await router.navigateByUrl('/invoices');
  await router.navigateByUrl('/sell');

  const answer = overlays.openDialog(Question);
  await (
    await overlay(0)
  ).shown;
  location.back();
  expect(await answer).toBeUndefined();
  expect([router.url, location.path()]).toEqual(['/sell', '/sell']);

  // Wait until the dialog has closed. Until then, the Back button doesn't leave the page.
  await vi.waitUntil(() => !document.querySelector('ion-modal, ion-popover'), PATIENCE_MS);
  location.back();
  await vi.waitUntil(() => router.url === '/invoices', PATIENCE_MS);
});

/**
 * Returns the topmost element at the position of the given element. If an overlay covers the given element, this is a
 * part of the overlay. Without an argument, checks the top left corner of the screen.
 */
function at(element: Element | null = null): Element | null {
  // The 5 pixels move the point from the corner to the inside of the element: a button at 100, 100
  // is checked at 105, 105.
  const { x, y } = element?.getBoundingClientRect() ?? new DOMRect();
  return document.elementFromPoint(x + 5, y + 5);
}

// The cover stays until 500 ms after the tap, but for at least 300 ms. After a delay of 600 ms,
// the first rule would leave no time, so the 300 ms apply.
it.each([
  ['at once', 0],
  ['late, because the network is slow', 600],
])('if a double tap opens a dialog %s, only the second tap is ignored', async (_when, delayMs) => {
  // Tap the place where the main button of the dialog will appear.
  const tap = new PointerEvent('pointerdown', { clientX: 25, clientY: innerHeight - 20 });
  document.dispatchEvent(tap);
  await new Promise((resolve) => setTimeout(resolve, delayMs));
  void overlays.openDialog(Question);
  const dialog = await overlay(0);
  const [mainButton, closeButton] = ['[mainAction]', '.close-overlay'].map((name) =>
    document.querySelector(name),
  );
  await dialog.shown;
  // The cover reaches 48 pixels from the tap in each direction. That includes the main button at
  // the bottom, but not the close button in the header.
  expect(at(mainButton)).not.toBe(mainButton);
  expect(at(closeButton)).toBe(closeButton);
  await vi.waitFor(() => expect(at(mainButton)).toBe(mainButton), PATIENCE_MS);
  // Matters for the case without a delay, where the cover goes about 500 ms after the tap. The
  // lower limit leaves room for inexact timers.
  expect(performance.now() - tap.timeStamp).toBeGreaterThan(450);
  await dialog.close();
});

it('if a double tap closes a dialog, the second tap doesn’t press the button behind the dialog', async () => {
  // The later tap at 105, 105 blocks the area from 57 to 153 in both directions. The check of the
  // first button at 105 falls inside it, the check of the second one at 205 from the top doesn't.
  const [product, other] = [100, 200].map((top) => {
    const button = document.body.appendChild(document.createElement('button'));
    button.style = `position: fixed; top: ${top}px; left: 100px; width: 50px; height: 50px`;
    return button;
  });
  void overlays.openDialog(Question);
  const dialog = await overlay(0);
  await dialog.shown;
  const tap = new PointerEvent('pointerdown', { bubbles: true, clientX: 105, clientY: 105 });
  document.querySelector('[mainAction]')?.dispatchEvent(tap);
  await dialog.close();
  expect(at(product)).not.toBe(product);
  expect(at(other)).toBe(other);
  await vi.waitFor(() => expect(at(product)).toBe(product), PATIENCE_MS);
  // The test has added these buttons to the body itself, so it also has to remove them, or they
  // would stay for later tests.
  product?.remove();
  other?.remove();
});
