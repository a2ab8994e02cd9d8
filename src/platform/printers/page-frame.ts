/**
 * The longest time to wait for the pictures and fonts of an HTML page. After that, the page is printed or saved as a
 * PDF file without them.
 */
const LOAD_LIMIT_MS = 5_000;

/**
 * Lays out an HTML document in a frame outside of the visible screen. Scripts in the document don't run. The caller has
 * to remove the frame when it isn't needed any more.
 */
export async function openPageFrame(
  page: string,
  { width, height }: { readonly width: number; readonly height: number },
): Promise<{ readonly frame: HTMLIFrameElement; readonly sheet: Document }> {
  const frame = document.createElement('iframe');
  frame.setAttribute('sandbox', 'allow-same-origin');
  frame.setAttribute('aria-hidden', 'true');
  // Turn off scroll bars, because they would make the page narrower.
  frame.setAttribute('scrolling', 'no');
  frame.style.cssText = `position: fixed; inset-block-start: 0; inset-inline-start: -${width * 2}px;
    inline-size: ${width}px; block-size: ${height}px; border: 0`;
  frame.srcdoc = page;
  const loaded = new Promise((resolve) => frame.addEventListener('load', resolve, { once: true }));
  const limit = new Promise((resolve) => setTimeout(resolve, LOAD_LIMIT_MS));
  document.body.append(frame);
  await Promise.race([loaded.then(() => frame.contentDocument?.fonts.ready), limit]);
  const sheet = frame.contentDocument;
  if (sheet) return { frame, sheet };
  frame.remove();
  throw new Error('The document to be printed could not be loaded into a frame.');
}
