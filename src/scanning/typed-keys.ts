import { toWesternDigits } from '../core/text/to-western-digits';

/** Fingers that roll over two keys are as fast. */
export const FAST_MS = 40;
/** A scanner falters for less, over the air or on a busy device: what follows later is something new. */
export const PAUSE_MS = 500;
/** Over a whole price and Enter nobody rolls. Shorter codes are sold where no field is in their way. */
const FEWEST_KEYS = 5;

/** A key that writes something. Nobody can read those that a phone's keyboard sends, and some with Alt. */
export interface TypedKey {
  /** What the device takes it for. */
  readonly text?: string;
  /** What it writes on a Latin keyboard, which scanners take every device to have. */
  readonly latin?: string;
  /** The event's own time, which stays true while the page is busy. */
  readonly at: number;
}

/** Stands in a code for what nobody can read. */
export const UNREADABLE = '\uFFFD';

const digitSigns = ')!@#$%^&*(';
/** Without Shift, and with it. */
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

/** Such as Ctrl and C. A scanner writes signs so that no keyboard has, and some end their codes with one. */
export function isShortcut({ ctrlKey, metaKey, altKey }: KeyboardEvent): boolean {
  return (ctrlKey || metaKey) && !altKey;
}

/** Undefined for a key that writes nothing. */
export function readKey(event: KeyboardEvent): TypedKey | undefined {
  const { key, timeStamp: at } = event;
  const isCombined = event.altKey || event.ctrlKey || event.metaKey || event.getModifierState('AltGraph');
  if (isCombined) return key.length === 1 ? { at } : undefined;
  if (event.isComposing || key === 'Dead' || key === 'Process') return { at };
  // One key of an Arabic keyboard writes two letters, and may have no name.
  const latin = latinOf(event);
  const text = key.length === 1 || (latin && key.length === 2) ? key : undefined;
  return text || latin || isFromScreen(event) ? { text, latin, at } : undefined;
}

/**
 * The end of what was typed, as far as a scanner typed it: none when a person did. A scanner is fast nearly always. A
 * blank or a single key between pauses is a person's, and so is all before it; else half a code would be other goods.
 */
export function scannedOf<Key extends TypedKey>(typed: readonly Key[], endedAt?: number): readonly Key[] {
  const times = typed.map(({ at }) => at).concat(endedAt ?? []);
  const gaps = times.slice(1).map((time, index) => time - (times[index] ?? 0));
  const isSlow = (index: number) => (gaps[index] ?? 0) > FAST_MS;
  const isPersons = (index: number) => isSlow(index) && (isSlow(index - 1) || typed[index]?.text === ' ');
  const first = gaps.findLastIndex((_, index) => isPersons(index)) + 1;

  const faltered = gaps.filter((_, index) => index >= first && isSlow(index)).length;
  const isSteady = 4 * faltered <= gaps.length - first;
  return times.length - first >= FEWEST_KEYS && isSteady ? typed.slice(first) : [];
}

export function codeOf(keys: readonly TypedKey[]): string {
  const isLatin = keys.every(({ text, latin }) => !latin || (text && isLatinText(text, latin)));
  const characters = keys.map(({ text, latin }) => (isLatin ? text : (latin ?? text)) ?? UNREADABLE);
  return toWesternDigits(characters.join('')).trim();
}

/** With Shift, the letters of an Arabic keyboard write signs that a Latin one has, too. */
function isLatinText(text: string, latin: string): boolean {
  return /^[ -~]$/.test(text) && (!/[a-z]/i.test(latin) || /[a-z]/i.test(text));
}

/** A phone's own keyboard names no key, and neither does a handheld scanner its trigger, which writes nothing. */
function isFromScreen(event: KeyboardEvent): boolean {
  // eslint-disable-next-line @typescript-eslint/no-deprecated -- nothing else tells them apart
  return event.key === 'Unidentified' && event.keyCode === 229;
}

function latinOf({ code, shiftKey }: KeyboardEvent): string | undefined {
  const [, letter, digit] = /^(?:Key([A-Z])|Digit(\d))$/.exec(code) ?? [];
  if (letter) return shiftKey ? letter : letter.toLowerCase();
  if (digit) return shiftKey ? digitSigns[Number(digit)] : digit;
  return signs[code]?.[shiftKey ? 1 : 0];
}
