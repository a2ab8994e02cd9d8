import type { Page } from '@playwright/test';

interface HandScanner {
  /** The time between two keystrokes in milliseconds. */
  readonly keyMs?: number;
  /** The key that the scanner sends at the end of each code. */
  readonly end?: 'Enter' | 'Tab' | 'nothing';
  /** Whether the device's keyboard is set to Arabic. If so, the scanner types Arabic digits. */
  readonly isArabic?: boolean;
  /**
   * Called when the simulated scanner has typed half of the barcode, so that a test can do something in the middle of a
   * scan.
   */
  readonly halfway?: () => unknown;
}

interface PressedKey {
  readonly key: string;
  readonly text?: string;
  readonly code?: string;
  readonly modifiers?: number;
}

const SHIFT = 8;

/** Returns the key event that an Arabic keyboard sends for a digit or for the S at the start of an invoice number. */
function arabicKey(character: string): PressedKey | undefined {
  if (character === 'S') return { key: '\u064D', text: '\u064D', code: 'KeyS', modifiers: SHIFT };
  if (!/\d/.test(character)) return undefined;
  const digit = String.fromCharCode(0x660 + Number(character));
  return { key: digit, text: digit, code: `Digit${character}` };
}

/**
 * Simulates a scanner that works like a keyboard: it types into the element that has the focus, without waiting for the
 * page. Each keystroke has a calculated timestamp, so that the app sees the same typing speed even on a busy machine.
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
  // The keystrokes are sent faster than their timestamps say, so the last timestamp may still be in the future. Wait
  // until this time has passed. Otherwise, the app could take the test's next keystroke for a part of the scan.
  await new Promise((resolve) => setTimeout(resolve, Math.max(0, timestamp * 1000 - Date.now())));
}
