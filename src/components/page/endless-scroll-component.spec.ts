/*
 * Checks in a rendered page that automatic loading goes on while the end of the list is visible
 * and stops once it is pushed off the screen.
 */
import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { IonContent } from '@ionic/angular/ion-content';
import { provideIonicAngular } from '@ionic/angular/provide';
import { afterEach, expect, it, vi } from 'vitest';
import { eventually } from '../../core/timing/eventually.testing';
import { EndlessScrollComponent } from './endless-scroll-component';

/** A list in which three entries fill the screen. */
@Component({
  template: `
    <ion-content>
      <div [style.height.vh]="count() * 34"></div>
      <app-endless-scroll hasMore loadingText="" [count]="count()" [fetchMore]="fetchMore" />
    </ion-content>
  `,
  imports: [EndlessScrollComponent, IonContent],
})
class LongList {
  /**
   * Starts at 1 because `EndlessScrollComponent` doesn't load automatically while `count` is 0.
   * The heights are then 34, 68 and 102vh, so the third entry passes the screen's edge.
   */
  readonly count = signal(1);
  readonly fetchMore = () => {
    this.count.update((count) => count + 1);
    return Promise.resolve();
  };
}

afterEach(() => vi.useRealTimers());

it('until the user scrolls, a long list loads only enough entries to fill the screen', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  TestBed.configureTestingModule({ providers: [provideIonicAngular()] });
  const { count } = TestBed.createComponent(LongList).componentInstance;
  await eventually(() => expect(count()).toBe(3));
  // Covers ten settling delays of 100 ms, so an unwanted fourth load would show up.
  await vi.advanceTimersByTimeAsync(1_000);
  expect(count()).toBe(3);
});
