/*
 * Destroys one of two instances of the same component and compares their logs. The component's own
 * hook fires the shared `ticks`, so a subscription still open at that moment leaves an entry in
 * the log.
 */
import { Component, type OnDestroy } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Subject, type Subscription } from 'rxjs';
import { expect, it } from 'vitest';
import { SubscriptionRefs } from './subscription-refs';

const ticks = new Subject<void>();

@SubscriptionRefs
@Component({ selector: 'app-test-screen', template: '' })
class TestScreen implements OnDestroy {
  declare subscriptionRefs: Subscription;
  readonly log: string[] = [];

  constructor() {
    this.subscriptionRefs = ticks.subscribe(() => this.log.push('first'));
    this.subscriptionRefs = ticks.subscribe(() => this.log.push('second'));
  }

  ngOnDestroy(): void {
    ticks.next();
    this.log.push('own hook');
  }
}

it('when a component is destroyed, its subscriptions end before its `ngOnDestroy` method runs', () => {
  const closed = TestBed.createComponent(TestScreen);
  const twin = TestBed.createComponent(TestScreen);
  closed.destroy();
  expect(closed.componentInstance.log).toEqual(['own hook']);
  // The twin is still alive when the hook of `closed` fires `ticks`. Both entries appear, so the
  // second assignment didn't replace the first.
  expect(twin.componentInstance.log).toEqual(['first', 'second']);
});
