/*
 * Changes a total under a fake clock and checks that its text for screen readers appears only once
 * the total has stood for more than a second.
 */
import { inputBinding, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { afterEach, expect, it, vi } from 'vitest';
import { SpokenAmountComponent } from './spoken-amount-component';

afterEach(() => vi.useRealTimers());

it('screen readers say only the last total while the cashier scans one product a second', () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  TestBed.configureTestingModule({ providers: [provideTranslateService()] });
  const total = signal(0);
  const bindings = [inputBinding('label', () => 'Total'), inputBinding('value', total)];
  const amount = TestBed.createComponent(SpokenAmountComponent, { bindings });
  const textAfter = (seconds: number) => {
    amount.detectChanges();
    vi.advanceTimersByTime(seconds * 1000);
    amount.detectChanges();
    return (amount.nativeElement as HTMLElement).textContent.trim();
  };

  for (const value of [20, 40, 60]) {
    total.set(value);
    expect(textAfter(1)).toBe('');
  }
  // 60 has now stood for two seconds, while 20 and 40 were each replaced after one.
  expect(textAfter(1)).toBe('Total 60.00 SAR');
  // A total of 0 stays silent, even after the two seconds that were enough for 60.
  total.set(0);
  expect(textAfter(2)).toBe('');
});
