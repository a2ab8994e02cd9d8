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
 * The smallest number of fast keystrokes in a row, including Enter, that the app recognises as a scan while a text
 * field has the focus. A person can type fewer keys than this just as fast as a scanner. While no text field has the
 * focus, a shorter code followed by Enter counts as a scan too, because a person focuses a field before typing.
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
   * The character that the same key writes in a Latin keyboard layout. Scanners press the keys of a Latin keyboard. So
   * if the device is set to Arabic, the scanned code consists of these characters and not of those in `text`.
   */
  readonly latin?: string;
  /**
   * The time of the keystroke, taken from the event. This time is correct even if the page was busy and handled the
   * event late.
   */
  readonly at: number;
}

/** In a scanned code, stands for a character that the app couldn't read. */
export const UNREADABLE = '\uFFFD';

const digitSigns = ')!@#$%^&*(';
/** The two characters of each key on a Latin keyboard: the first without Shift, the second with Shift. */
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

/** Reads the character that a keystroke writes. Returns `undefined` for keys that write no character, such as F2. */
export function readKey(event: KeyboardEvent): TypedKey | undefined {
  const { key, timeStamp: at } = event;
  const isCombined = event.altKey || event.ctrlKey || event.metaKey || event.getModifierState('AltGraph');
  if (isCombined) return key.length === 1 ? { at } : undefined;
  if (event.isComposing || key === 'Dead' || key === 'Process') return { at };
  // Arabic keyboards have a key that writes two letters at once (لا), so `key` can consist of two characters. Some
  // devices don't report these letters. In this case, only `latin` is known.
  const latin = latinOf(event);
  const text = key.length === 1 || (latin && key.length === 2) ? key : undefined;
  return text || latin || isFromScreen(event) ? { text, latin, at } : undefined;
}

/**
 * Returns the scanned code at the end of `typed`, without anything that a person typed just before it. Returns an empty
 * array if there was no scan. A pause alone doesn't start a new code, because scanners sometimes pause in the middle of
 * one.
 */
export function scannedOf<Key extends TypedKey>(typed: readonly Key[], endedAt?: number): readonly Key[] {
  const times = typed.map(({ at }) => at).concat(endedAt ?? []);
  const gaps = times.slice(1).map((time, index) => time - (times[index] ?? 0));
  const isSlow = (index: number) => (gaps[index] ?? 0) > MAX_SCANNER_GAP_MS;
  // A person probably typed this key if there is a pause before and after it, or if it is a space before a pause.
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
 * Whether `text` could come from a Latin keyboard layout. `latin` is what the key types in that layout. For example, if
 * the key for "a" types an Arabic letter, the result is `false`.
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
