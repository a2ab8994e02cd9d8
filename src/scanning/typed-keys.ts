import { toWesternDigits } from '../core/text/to-western-digits';

/**
 * A scanner usually sends the next keystroke within this time. A person can type a few keys that fast, but not a whole
 * code.
 */
export const MAX_SCANNER_GAP_MS = 40;
/** A scanner may pause for up to this time in the middle of a code, for example because of a wireless connection. */
export const MAX_SCAN_PAUSE_MS = 500;
/** A scan has at least this many fast keystrokes, including Enter. A person can type fewer keys just as fast. */
const MIN_SCANNED_KEYS = 5;

/**
 * A keystroke that writes a character. `text` and `latin` are both missing if the browser doesn't report the character.
 */
export interface TypedKey {
  /** The character that the key writes in the device's current keyboard layout, for example an Arabic letter. */
  readonly text?: string;
  /**
   * The character of the same key on a Latin keyboard. Scanned codes consist of these characters, even if the device is
   * set to Arabic.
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
 * Whether the event is a key combination such as Ctrl+C. Not only people, but also scanners can send such combinations.
 */
export function isShortcut({ ctrlKey, metaKey, altKey }: KeyboardEvent): boolean {
  // On some keyboards, Ctrl and Alt together write characters such as "@".
  return (ctrlKey || metaKey) && !altKey;
}

/** Reads the character that a keystroke writes. Returns `undefined` for keys that write no character, such as F2. */
export function readKey(event: KeyboardEvent): TypedKey | undefined {
  const { key, timeStamp: at } = event;
  const isCombined = event.altKey || event.ctrlKey || event.metaKey || event.getModifierState('AltGraph');
  if (isCombined) return key.length === 1 ? { at } : undefined;
  if (event.isComposing || key === 'Dead' || key === 'Process') return { at };
  // Arabic keyboards have a key that writes two letters at once (لا). Some devices don't report these letters, so only
  // `latin` is known.
  const latin = latinOf(event);
  const text = key.length === 1 || (latin && key.length === 2) ? key : undefined;
  return text || latin || isFromScreen(event) ? { text, latin, at } : undefined;
}

/**
 * Returns the keystrokes that come from a scanner, without those that a person typed before the scan. `endedAt` is the
 * time of the Enter that followed.
 */
export function scannedOf<Key extends TypedKey>(typed: readonly Key[], endedAt?: number): readonly Key[] {
  const times = typed.map(({ at }) => at).concat(endedAt ?? []);
  const gaps = times.slice(1).map((time, index) => time - (times[index] ?? 0));
  const isSlow = (index: number) => (gaps[index] ?? 0) > MAX_SCANNER_GAP_MS;
  // Only a person pauses both before and after a key, or after a space.
  const isPersons = (index: number) => isSlow(index) && (isSlow(index - 1) || typed[index]?.text === ' ');
  // Scanners also pause within a code. Don't cut the code at a single pause, because its second half could be another
  // product's code.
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
 * Whether this keystroke can come from a Latin keyboard layout. In an Arabic layout, some letter keys write a sign such
 * as "/".
 */
function isLatinText(text: string, latin: string): boolean {
  return /^[ -~]$/.test(text) && (!/[a-z]/i.test(latin) || /[a-z]/i.test(text));
}

/**
 * Whether the event comes from a phone's on-screen keyboard. The trigger button of a handheld scanner also sends the
 * key "Unidentified".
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
