import { TestBed } from '@angular/core/testing';
import { NavigationCancel, NavigationStart, Router } from '@angular/router';
import { provideIonicAngular } from '@ionic/angular/provide';
import { Subject } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { ScannerTyping } from './scanner-typing';

const honey = '6280000001019';

let events: Subject<unknown>;
let typing: ScannerTyping;
let now: number;

beforeEach(() => {
  events = new Subject();
  now = performance.now();
  TestBed.configureTestingModule({
    providers: [provideIonicAngular(), { provide: Router, useValue: { events } }],
  });
  typing = TestBed.inject(ScannerTyping);
});

afterEach(() => {
  document.body.replaceChildren();
});

function field(place: Element = document.body, value = ''): HTMLInputElement {
  const input = place.appendChild(document.createElement('input'));
  input.value = value;
  return input;
}

/**
 * Simulates a keystroke that follows the previous one after `pace` milliseconds. Returns `false` if the app has
 * intercepted the keystroke, so that the focused field doesn't receive the character.
 */
function press(key: string, pace: number, code?: string): boolean {
  const event = new KeyboardEvent('keydown', { key, code, bubbles: true, cancelable: true });
  Object.defineProperty(event, 'timeStamp', { value: (now += pace) });
  const isLeft = (document.activeElement ?? document).dispatchEvent(event);
  const place = document.activeElement;
  if (isLeft && key.length === 1 && place instanceof HTMLInputElement) {
    place.setRangeText(key, place.selectionStart ?? 0, place.selectionEnd ?? 0, 'end');
    place.dispatchEvent(new Event('input'));
  }
  return isLeft;
}

/**
 * Simulates typing, with an Enter for each line break. Returns how many keystrokes have reached the focused element.
 * The app intercepts the others, because they may belong to a scanned code.
 */
function type(text: string, pace = 8): number {
  return Array.from(text, (key) => press(key === '\n' ? 'Enter' : key, pace)).filter(Boolean).length;
}

function pause(): void {
  now += 600;
}

it('products scanned while the sell page is opening are added to the cart as soon as the page is ready', () => {
  const open = (url: string) => events.next(new NavigationStart(1, url));
  /**
   * Finishes opening a sell page, and returns the codes and texts that the page receives. The test typed them while the
   * page was still opening.
   */
  const received = () => {
    const got: string[] = [];
    const take = (text: string) => void got.push(text);
    typing.connect({ header: document.head, sell: take, receive: take })();
    return got;
  };

  type('\n 2009\n20');
  open('/classic-sell');
  type('14\n');
  expect(received()).toEqual(['2009', '2014']);

  type('2001\n20');
  open('/classic-sell');
  type('14\n2009\n');
  expect(received()).toEqual(['2014', '2009']);

  open('/classic-sell');
  type('2001\n');
  open('/invoice-list');
  expect(received()).toEqual([]);

  open('/classic-sell');
  type('2001\n');
  events.next(new NavigationCancel(1, '/classic-sell', ''));
  expect(received()).toEqual([]);

  // A text field that has the focus while the sell page is opening gets no keystrokes, because the app keeps them for
  // the sell page. But if the user taps the field, or moves the focus away and back, the user clearly wants to type
  // there. The field then gets the next keystrokes.
  const name = field();
  const tap = () => name.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  const focusAgain = () => {
    name.blur();
    name.focus();
  };
  name.focus();
  for (const choose of [tap, focusAgain]) {
    open('/classic-sell');
    expect(type('2001\n')).toBe(0);
    choose();
    expect(type('Nasser\n')).toBe(7);
    expect(received()).toEqual(['2001']);
  }
});

it('scanning into the search field or an amount field adds the product without changing the text of the field', () => {
  const sold: string[] = [];
  const header = document.body.appendChild(document.createElement('header'));
  const [search, price, name] = [field(header, 'tea'), field(undefined, '33.33'), field(undefined, 'Ali')];
  price.dataset.number = '';
  const changed = vi.fn();
  for (const input of [search, price]) input.addEventListener('input', changed);
  typing.connect({ header, sell: (code) => void sold.push(code), receive: changed });

  for (const place of [search, price, undefined]) {
    place?.focus();
    type(`${honey}\n`);
    pause();
    (place ?? price).blur();
  }
  expect(sold.splice(0)).toEqual([honey, honey, honey]);
  expect(changed).not.toHaveBeenCalled();

  name.focus();
  type(honey);
  price.focus();
  price.select();
  pause();
  type('33.33\n', 90);
  expect(name.value).toBe(`Ali${honey}`);
  pause();
  type(honey.slice(0, 4));
  price.focus();
  type(honey.slice(4, 8));
  price.blur();
  type(`${honey.slice(8)}\n`);
  expect(sold).toEqual([honey]);
  expect([search, price, name].map(({ value }) => value)).toEqual(['tea', '33.33', `Ali${honey}`]);
});

it('if the keyboard is set to Arabic, writes scanned codes in Latin characters, but typed text in Arabic', async () => {
  const note = field(undefined, 'old text');
  /** Simulates typing on a keyboard that is set to Arabic. Supports only the keys A, B, C, 1 and 2. */
  const typeArabic = (
    pace: number,
    codes = ['KeyA', 'KeyB', 'KeyC', 'Digit1', 'Digit2', 'Digit1', 'Digit2', 'Digit1'],
  ) => {
    const written: Readonly<Record<string, string>> = {
      KeyA: 'ش',
      KeyB: 'ﻻ',
      KeyC: 'ؤ',
      Digit1: '١',
      Digit2: '٢',
    };
    for (const code of codes) press(written[code] ?? '', pace, code);
  };
  note.focus();
  note.setSelectionRange(0, 3);
  typeArabic(8);
  press('Enter', 8);
  expect(note.value).toBe('abc12121 text');
  expect(note.selectionStart).toBe(8);
  pause();
  typeArabic(90);
  press('Enter', 90);
  expect(note.value).toBe('abc12121شﻻؤ١٢١٢١ text');
  pause();
  note.select();
  typeArabic(8);
  await expect.poll(() => note.value).toBe('abc12121');
  // The app has replaced the Arabic characters of a scanned code with "abc12121". If the user then types something else
  // over it, the app must not put the code back into the field.
  note.select();
  pause();
  type('Ali', 120);
  expect(note.value).toBe('Ali');
});

it('reads a scanned code in full even if the print dialog for a receipt opens in the middle of the scan', () => {
  const sell = vi.fn();
  const price = field(undefined, '33.33');
  price.dataset.number = '';
  typing.connect({ header: document.head, sell, receive: vi.fn() });
  for (const place of [price, undefined]) {
    place?.focus();
    type(honey.slice(0, 5));
    dispatchEvent(new Event('beforeprint'));
    const taker = document.activeElement as HTMLInputElement;
    taker.setRangeText(honey.slice(5, 8), taker.selectionStart ?? 0, taker.selectionEnd ?? 0, 'end');
    dispatchEvent(new Event('afterprint'));
    type(`${honey.slice(8)}\n`);
    expect(sell).toHaveBeenLastCalledWith(honey);
    price.blur();
  }
  expect(sell).toHaveBeenCalledTimes(2);
  expect(price.value).toBe('33.33');
});

it('recognises every code if several are scanned while the browser is printing', () => {
  const header = document.body.appendChild(document.createElement('header'));
  const search = field(header, 'tea');
  const sold: string[] = [];
  typing.connect({ header, sell: (code) => void sold.push(code), receive: vi.fn() });
  for (const place of [undefined, search]) {
    place?.focus();
    place?.setSelectionRange(1, 2);
    // The app must combine "200" and "9" into the code 2009, although it gets the "9" 300 ms late. The scanner sends
    // the "9" while the browser is printing, and the app can only read it afterwards. Usually, such a long pause means
    // that a code is complete.
    now = performance.now() - 300;
    type('200');
    dispatchEvent(new Event('beforeprint'));
    const taker = document.activeElement as HTMLTextAreaElement;
    taker.value = '9\n2014';
    const afterTab = taker.nextElementSibling as HTMLTextAreaElement;
    afterTab.focus();
    afterTab.value = '20';
    dispatchEvent(new Event('afterprint'));
    type('01\n');
    pause();
    expect(document.activeElement).toBe(place ?? document.body);
  }
  expect([search.selectionStart, search.selectionEnd]).toEqual([1, 2]);
  expect(sold).toEqual(['2009', '2014', '2001', '2009', '2014', '2001']);
});

it('adds a scanned product only once, even if the scanner sends the Enter key late or not at all', async () => {
  const header = document.body.appendChild(document.createElement('header'));
  const search = field(header);
  const sold: string[] = [];
  typing.connect({
    header,
    sell: (code) => void sold.push(code),
    receive(text) {
      search.focus();
      search.value = text;
    },
  });
  type(honey);
  now += 400;
  // The app can't recognise a scanner that is as slow as a person. The code goes into the search field, and the Enter
  // from the scanner then starts a search for this code.
  expect(type('2014\n', 80)).toBe(3);
  expect([sold, search.value]).toEqual([[honey], '2014']);
  pause();

  search.blur();
  type('2009');
  await expect.poll(() => search.value).toBe('2009');
  // The search doesn't need an Enter: after a short pause, it adds the product and clears the search field. If the
  // scanner sends the Enter after that, the product must not be added a second time.
  search.value = '';
  type('\n');
  expect(sold).toEqual([honey]);
});

it('doesn’t mistake fast typing for a scan', async () => {
  const header = document.body.appendChild(document.createElement('header'));
  const search = field(header);
  const price = field();
  price.dataset.number = '';
  const sell = vi.fn();
  typing.connect({
    header,
    sell,
    receive(text) {
      search.focus();
      search.value = text;
    },
  });

  type('t');
  type('e', 90);
  type('a', 20);
  type(' ba', 70);
  press('Enter', 25);
  expect(search.value).toBe('tea ba');
  pause();

  price.focus();
  type('5');
  type('0', 20);
  expect(press('Enter', 20)).toBe(true);
  expect(price.value).toBe('50');
  pause();
  type('1');
  await expect.poll(() => price.value).toBe('501');
  pause();

  const tap = (delay: number) => {
    const event = new PointerEvent('pointerdown', { bubbles: true });
    Object.defineProperty(event, 'timeStamp', { value: (now += delay) });
    document.body.dispatchEvent(event);
  };
  type('1250', 30);
  tap(200);
  expect(price.value).toBe('5011250');
  type('7', 90);
  tap(20);
  expect(price.value).toBe('50112507');

  price.select();
  for (const moment of ['beforeprint', 'afterprint']) dispatchEvent(new Event(moment));
  pause();
  type('7');
  await expect.poll(() => price.value).toBe('7');
  pause();
  expect(sell).not.toHaveBeenCalled();

  price.blur();
  now += 300;
  type('2009\n');
  expect(sell.mock.calls).toEqual([['2009']]);
});
