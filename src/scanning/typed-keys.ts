import { toWesternDigits } from '../core/text/to-western-digits';

/**
 * A scanner usually sends the next keystroke within this time. A person can type a few keys that fast, but not a whole
 * code.
 */
export const MAX_SCANNER_GAP_MS = 40;
/**
 * A scanner may pause for up to this time in the middle of a code, because of a wireless connection or a busy device.
 * After a longer pause, the next keystroke doesn't belong to the same code.
 */
export const MAX_SCAN_PAUSE_MS = 500;
/**
 * The minimum number of fast keystrokes, including Enter, that count as a scan while a text field has the focus. Fewer
 * keystrokes could come from a person who types quickly. While no text field has the focus, shorter codes that end with
 * Enter count as scans too, because people rarely type then.
 */
const MIN_SCANNED_KEYS = 5;

/**
 * A keystroke that writes a character. `text` and `latin` are both missing if the browser doesn't say which character
 * it is. This happens with a phone's on-screen keyboard, and when some keys are pressed together with Ctrl or Alt.
 */
export interface TypedKey {
  /** The character that the key writes in the device's current keyboard layout, for example an Arabic letter. */
  readonly text?: string;
  /**
   * The character that this key would type in a Latin keyboard layout. If the device is set to Arabic, a scanned "A"
   * arrives as an Arabic letter in `text`, so the app reads the scanned code from `latin` instead.
   */
  readonly latin?: string;
  /**
   * The time of the keystroke, taken from the event. This time is correct even if the page was busy and handled the
   * event late.
   */
  readonly at: number;
}

/** The placeholder for a character of a scanned code that the app couldn't read. */
export const UNREADABLE = '\uFFFD';

const digitSigns = ')!@#$%^&*(';
/** The two characters of each key on a US keyboard: the first without Shift, the second with Shift. */
const signs: Readonly<Record<string, string>> = {
  Backquote: '`~',
  Minus: '-_',
  Equal: '=+',
  BracketLeft: '[{',
  BracketRight: ']}',
  Backslash: '\\|',
  Semicolon: ';:',
  Quote: `'"`,
  Comma: ',<',
  Period: '.>',
  Slash: '/?',
};

/**
 * Returns whether the event is a key combination such as Ctrl+C, which writes no character. Ctrl and Alt together don't
 * count, because they write characters such as "@" on some keyboards.
 *
 * Some scanners also send key combinations, for example at the end of a code. So a result of `true` doesn't prove that
 * a person has pressed the keys.
 */
export function isShortcut({ ctrlKey, metaKey, altKey }: KeyboardEvent): boolean {
  return (ctrlKey || metaKey) && !altKey;
}

/** Returns the character that a keystroke types, or `undefined` for keys that type no character, such as F2. */
export function readKey(event: KeyboardEvent): TypedKey | undefined {
  const { key, timeStamp: at } = event;
  const isCombined = event.altKey || event.ctrlKey || event.metaKey || event.getModifierState('AltGraph');
  if (isCombined) return key.length === 1 ? { at } : undefined;
  if (event.isComposing || key === 'Dead' || key === 'Process') return { at };
  // Accept a `key` of two characters, because one key on Arabic keyboards types two letters at once (لا). Some devices
  // report no text at all for this key. In that case, return only the Latin letter on the same key (`latin`).
  const latin = latinOf(event);
  const text = key.length === 1 || (latin && key.length === 2) ? key : undefined;
  return text || latin || isFromScreen(event) ? { text, latin, at } : undefined;
}

/**
 * Returns the scanned code at the end of `typed`, or an empty array if there was no scan. Leaves out keys that a person
 * typed just before the scan. The pauses show which keys these are: a person pauses after almost every key, but a
 * scanner only now and then.
 */
export function scannedOf<Key extends TypedKey>(typed: readonly Key[], endedAt?: number): readonly Key[] {
  const times = typed.map(({ at }) => at).concat(endedAt ?? []);
  const gaps = times.slice(1).map((time, index) => time - (times[index] ?? 0));
  const isSlow = (index: number) => (gaps[index] ?? 0) > MAX_SCANNER_GAP_MS;
  // The scanned code starts after the last key that a person typed. A key was probably typed by a person if there is a
  // pause before and after it. For a space, a pause after it is enough, because people often type a space right after a
  // word.
  const isPersons = (index: number) => isSlow(index) && (isSlow(index - 1) || typed[index]?.text === ' ');
  const first = gaps.findLastIndex((_, index) => isPersons(index)) + 1;

  const faltered = gaps.filter((_, index) => index >= first && isSlow(index)).length;
  const isSteady = 4 * faltered <= gaps.length - first;
  return times.length - first >= MIN_SCANNED_KEYS && isSteady ? typed.slice(first) : [];
}

export function codeOf(keys: readonly TypedKey[]): string {
  const isLatin = keys.every(({ text, latin }) => !latin || (text && isLatinText(text, latin)));
  const characters = keys.map(({ text, latin }) => (isLatin ? text : (latin ?? text)) ?? UNREADABLE);
  return toWesternDigits(characters.join('')).trim();
}

/**
 * Returns whether a Latin keyboard could have typed `text`. `latin` is the character that the same key types on a Latin
 * keyboard. For example, returns `false` if the key for "a" has typed an Arabic letter.
 */
function isLatinText(text: string, latin: string): boolean {
  return /^[ -~]$/.test(text) && (!/[a-z]/i.test(latin) || /[a-z]/i.test(text));
}

/**
 * Returns whether the event comes from a phone's on-screen keyboard. The events of such a keyboard don't say which
 * character was typed: `key` is always "Unidentified", and `keyCode` is 229. The trigger button of a handheld scanner
 * also sends "Unidentified", but with a different `keyCode`.
 */
function isFromScreen(event: KeyboardEvent): boolean {
  // eslint-disable-next-line @typescript-eslint/no-deprecated -- only `keyCode` tells the keyboard from the trigger
  return event.key === 'Unidentified' && event.keyCode === 229;
}

function latinOf({ code, shiftKey }: KeyboardEvent): string | undefined {
  const [, letter, digit] = /^(?:Key([A-Z])|Digit(\d))$/.exec(code) ?? [];
  if (letter) return shiftKey ? letter : letter.toLowerCase();
  if (digit) return shiftKey ? digitSigns[Number(digit)] : digit;
  return signs[code]?.[shiftKey ? 1 : 0];
}
