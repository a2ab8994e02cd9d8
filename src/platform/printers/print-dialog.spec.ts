import { expect, it, vi } from 'vitest';
import { BrowserPrintScreen } from './print-dialog';

it('reports the end of printing even if the browser can’t print, so that scanned codes reach the cart again', async () => {
  const print = () => {
    throw new Error('Not supported.');
  };
  vi.spyOn(HTMLIFrameElement.prototype, 'contentWindow', 'get').mockReturnValue({ print } as never);
  const onEnd = vi.fn();
  addEventListener('afterprint', onEnd, { once: true });
  await expect(new BrowserPrintScreen().open('<p>Receipt</p>')).rejects.toThrow('Not supported.');
  expect(onEnd).toHaveBeenCalledOnce();
});
