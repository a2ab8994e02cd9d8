import { expect, it, vi } from 'vitest';
import { BrowserPrintScreen } from './print-dialog';

it('if the browser can’t print, the app still gets the event that lets scanning resume', async () => {
  const print = () => {
    throw new Error('Not supported.');
  };
  vi.spyOn(HTMLIFrameElement.prototype, 'contentWindow', 'get').mockReturnValue({ print } as never);
  const onEnd = vi.fn();
  addEventListener('afterprint', onEnd, { once: true });
  await expect(new BrowserPrintScreen().open('<p>Receipt</p>')).rejects.toThrow('Not supported.');
  expect(onEnd).toHaveBeenCalledOnce();
});
