/*
 * Checks that `open` passes on an error from `print`, yet still dispatches "afterprint" on the
 * app's window.
 */
import { expect, it, vi } from 'vitest';
import { BrowserPrintScreen } from './print-dialog';

it('if the browser can’t open the print dialog, the cashier can still scan products afterwards', async () => {
  const print = () => {
    throw new Error('Not supported.');
  };
  // Replaces the getter on the prototype, because `open` creates its frame itself.
  vi.spyOn(HTMLIFrameElement.prototype, 'contentWindow', 'get').mockReturnValue({ print } as never);
  const onEnd = vi.fn();
  addEventListener('afterprint', onEnd, { once: true });
  await expect(new BrowserPrintScreen().open('<p>Receipt</p>')).rejects.toThrow('Not supported.');
  expect(onEnd).toHaveBeenCalledOnce();
});
