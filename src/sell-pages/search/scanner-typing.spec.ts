import { TestBed } from '@angular/core/testing';
import { NavigationCancel, NavigationStart, Router } from '@angular/router';
import { Subject } from 'rxjs';
import { expect, it } from 'vitest';
import { ScannerTyping } from './scanner-typing';

it('keeps whole codes for the sell page that is on its way, and none for another', () => {
  const events = new Subject<unknown>();
  TestBed.configureTestingModule({ providers: [{ provide: Router, useValue: { events } }] });
  const typing = TestBed.inject(ScannerTyping);
  const type = (text: string) => {
    for (const key of text.replaceAll('\n', '⏎'))
      document.dispatchEvent(new KeyboardEvent('keydown', { key: key === '⏎' ? 'Enter' : key }));
  };
  const open = (url: string) => events.next(new NavigationStart(1, url));
  /** What a sell page gets that has just opened. */
  const received = () => {
    let text = '';
    const leave = typing.goTo({ isCovered: () => false, receive: (typed = '') => (text += typed) });
    leave();
    return text;
  };

  type('\n 2009\n20');
  open('/classic-sell');
  type('14\n');
  expect(received()).toBe('2009\n2014\n');

  type('2001\n20');
  open('/classic-sell');
  type('14\n2009\n');
  expect(received()).toBe('2009\n');

  open('/classic-sell');
  type('2001\n');
  open('/invoice-list');
  expect(received()).toBe('');

  open('/classic-sell');
  type('2001\n');
  events.next(new NavigationCancel(1, '/classic-sell', ''));
  expect(received()).toBe('');
});
