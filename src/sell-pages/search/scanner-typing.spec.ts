import { TestBed } from '@angular/core/testing';
import { NavigationCancel, NavigationStart, Router } from '@angular/router';
import { Subject } from 'rxjs';
import { expect, it } from 'vitest';
import { ScannerTyping } from './scanner-typing';

it('keeps whole codes for the sell page that is on its way, and none for another', () => {
  const events = new Subject<unknown>();
  TestBed.configureTestingModule({ providers: [{ provide: Router, useValue: { events } }] });
  const typing = TestBed.inject(ScannerTyping);
  const type = (text: string, place: Node = document) => {
    const keys = Array.from(text.replaceAll('\n', '⏎'), (key) => {
      const options = { key: key === '⏎' ? 'Enter' : key, bubbles: true, cancelable: true };
      return new KeyboardEvent('keydown', options);
    });
    return keys.filter((key) => place.dispatchEvent(key)).length;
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

  // The field that has the focus already, as after a sign-in, gets nothing until somebody chooses it.
  const field = document.body.appendChild(document.createElement('input'));
  const tap = () => field.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  const focusAgain = () => {
    field.blur();
    field.focus();
  };
  field.focus();
  for (const choose of [tap, focusAgain]) {
    open('/classic-sell');
    expect(type('2001\n', field)).toBe(0);
    choose();
    expect(type('Nasser\n', field)).toBe(7);
    expect(received()).toBe('2001\n');
  }
  field.remove();
});
