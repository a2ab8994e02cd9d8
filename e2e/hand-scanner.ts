import type { Page } from '@playwright/test';

const KEY_MS = 8;

/**
 * A scanner that is a keyboard: it types wherever the focus is, and waits for nobody. Its keys keep their rhythm
 * however busy the machine is.
 */
export async function scan(page: Page, ...codes: string[]): Promise<void> {
  const device = await page.context().newCDPSession(page);
  let timestamp = Date.now() / 1000;
  const press = (key: string, text: string) => {
    timestamp += KEY_MS / 1000;
    return device.send('Input.dispatchKeyEvent', { type: 'keyDown', key, text, timestamp });
  };
  for (const code of codes) {
    for (const key of code) await press(key, key);
    await press('Enter', '\r');
  }
  await device.detach();
}
