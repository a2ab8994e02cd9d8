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
  const press = (key: string, text?: string, code?: string) => {
    timestamp += keyMs / 1000;
    return device.send('Input.dispatchKeyEvent', { type: 'keyDown', key, text, code, timestamp });
  };
  const type = async (text: string) => {
    for (const digit of text) {
      const key = isArabic ? String.fromCharCode(0x660 + Number(digit)) : digit;
      await press(key, key, isArabic ? `Digit${digit}` : undefined);
    }
  };
  for (const code of codes) {
    const half = Math.ceil(code.length / 2);
    await type(code.slice(0, half));
    await halfway?.();
    await type(code.slice(half));
    if (end === 'Enter') await press('Enter', '\r');
    if (end === 'Tab') await press('Tab');
  }
  await device.detach();
  // What comes next comes later, also by the clock.
  await new Promise((resolve) => setTimeout(resolve, timestamp * 1000 - Date.now()));
}
