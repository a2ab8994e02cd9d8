/*
 * Checks the path from a keystroke to a scanned code in two halves. The table test makes up keys
 * with exact times, so that only the pauses decide what `scannedOf` keeps for `codeOf`. The
 * keyboard test sends real `KeyboardEvent` objects through `readKey` and straight to `codeOf`, so
 * timing plays no part there.
 */
import { assert, expect, it } from 'vitest';
import { codeOf, readKey, scannedOf, type TypedKey, UNREADABLE } from './typed-keys';

const honey = '6280000001019';

/**
 * The text that a test types, and the pause before each key in milliseconds. For example, `[120, '50', 8, '6280']`
 * types "50" slowly, and then "6280" fast. Enter always follows at the end, after the same pause as the last key.
 */
type Typing = readonly (string | number)[];

/**
 * Adds the current pause before each key. For example, `[8, '6280']` gives keys at 8, 16, 24 and
 * 32, and Enter at 40. With Enter, these are five keystrokes, just enough for a scan.
 */
function type(typing: Typing): { readonly keys: readonly TypedKey[]; readonly end: number } {
  const keys: TypedKey[] = [];
  let [at, pace] = [0, 8];
  for (const part of typing) {
    if (typeof part === 'number') {
      pace = part;
      continue;
    }
    for (const text of part) keys.push({ text, at: (at += pace) });
  }
  return { keys, end: at + pace };
}

it.each<readonly [what: string, typing: Typing, code: string]>([
  ['a scanner', [8, honey], honey],
  ['a scanner with a short code', [8, '6280'], '6280'],
  ['a scanner with short pauses', [8, '6', 450, '2', 8, '80000', 300, '0', 8, '01019'], honey],
  ['a scanner after a typed number', [120, '50', 200, '6', 8, honey.slice(1)], honey],
  ['a scanner after a typed name', [120, 'Col', 20, 'a ', 200, '6', 8, honey.slice(1)], honey],
  ['a scanner that is as slow as a person', [60, honey], ''],
  ['a person who types fast', [90, 't', 20, 'h', 90, 'e', 15, 'r', 70, 'e', 25], ''],
  ['a person who types an amount and Enter at once', [20, '.25'], ''],
])('recognises codes from a scanner, but ignores what a person types: %s', (_, typing, code) => {
  const { keys, end } = type(typing);
  expect(codeOf(scannedOf(keys, end))).toBe(code);
});

it('reads a scanned code correctly even if the device’s keyboard is set to Arabic', () => {
  const read = (...events: readonly KeyboardEventInit[]) =>
    codeOf(
      events.map((event) => {
        const key = readKey(new KeyboardEvent('keydown', event));
        assert(key);
        return key;
      }),
    );
  // `shiftL` writes "/", which a Latin keyboard can type too, but not with the key for "L". This
  // alone makes `codeOf` read the whole code from `latin`.
  const [lam, ba, shiftL] = [
    { key: 'م', code: 'KeyL' },
    { key: 'Unidentified', code: 'KeyB' },
    { key: '/', code: 'KeyL', shiftKey: true },
  ];
  const signs = [
    { key: 'ظ', code: 'Slash' },
    { key: 'ز', code: 'Period' },
    { key: '-', code: 'Minus' },
    { key: '١', code: 'Digit1' },
    { key: '٢', code: 'Numpad2' },
  ];
  // "Numpad2" has no `latin` character, so its "2" comes from converting the Arabic digit in
  // `text`.
  expect(read(lam, { key: 'لا', code: 'KeyB' }, ba, ...signs)).toBe('lbb/.-12');
  expect(read(shiftL, ...signs.slice(2, 4))).toBe('L-1');
  expect(read({ key: '/', code: 'Slash' }, { key: 'é', code: 'Digit2' })).toBe('/2');

  const unreadable = [
    { key: 'Unidentified', keyCode: 229 },
    { key: 'Dead', code: 'Quote' },
    { key: '@', code: 'KeyQ', ctrlKey: true, altKey: true },
  ];
  expect(read({ key: '1' }, ...unreadable)).toBe(`1${UNREADABLE.repeat(3)}`);
  // Without `keyCode` 229, "Unidentified" counts as a key that types nothing.
  for (const key of ['Backspace', 'F2', 'ArrowLeft', 'Unidentified'])
    expect(readKey(new KeyboardEvent('keydown', { key }))).toBe(undefined);
});
