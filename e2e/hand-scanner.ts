import type { Page } from '@playwright/test';

interface HandScanner {
  /** between two keys */
  readonly keyMs?: number;
  /** after the last one */
  readonly end?: 'Enter' | 'Tab' | 'nothing';
  /** The device takes its keys for those of an Arabic keyboard. */
  readonly isArabic?: boolean;
  /** Happens while the code is half typed. */
  readonly halfway?: () => unknown;
}

interface PressedKey {
  readonly key: string;
  readonly text?: string;
  readonly code?: string;
  readonly modifiers?: number;
}

const SHIFT = 8;

/** What a digit, or the S of a receipt's number, becomes on an Arabic keyboard. */
function arabicKey(character: string): PressedKey | undefined {
  if (character === 'S') return { key: '\u064D', text: '\u064D', code: 'KeyS', modifiers: SHIFT };
  if (!/\d/.test(character)) return undefined;
  const digit = String.fromCharCode(0x660 + Number(character));
  return { key: digit, text: digit, code: `Digit${character}` };
}

/**
 * A scanner that is a keyboard: it types wherever the focus is, and waits for nobody. Its keys keep their rhythm
 * however busy the machine is.
 */
export async function scan(page: Page, ...codes: string[]): Promise<void> {
  await scanWith({}, page, ...codes);
}

export async function scanWith(
  { keyMs = 8, end = 'Enter', isArabic = false, halfway }: HandScanner,
  page: Page,
  ...codes: string[]
): Promise<void> {
  const device = await page.context().newCDPSession(page);
  let timestamp = Date.now() / 1000;
  const press = (pressed: PressedKey) => {
    timestamp += keyMs / 1000;
    return device.send('Input.dispatchKeyEvent', { type: 'keyDown', timestamp, ...pressed });
  };
  const type = async (text: string) => {
    for (const key of text) await press((isArabic && arabicKey(key)) || { key, text: key });
  };
  for (const code of codes) {
    const half = Math.ceil(code.length / 2);
    await type(code.slice(0, half));
    await halfway?.();
    await type(code.slice(half));
    if (end === 'Enter') await press({ key: 'Enter', text: '\r' });
    if (end === 'Tab') await press({ key: 'Tab' });
  }
  await device.detach();
  // What comes next comes later, also by the clock.
  await new Promise((resolve) => setTimeout(resolve, Math.max(0, timestamp * 1000 - Date.now())));
}
