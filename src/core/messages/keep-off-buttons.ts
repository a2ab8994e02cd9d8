/**
 * Elements with important buttons, which messages must not cover: the footers of pages, and all elements marked with
 * `data-buttons`.
 */
const BUTTON_BARS = 'ion-footer, [data-buttons]';
const GAP_PX = 8;
/**
 * How often the message's position is checked. A user needs longer than this to tap a button that has just appeared.
 */
const LOOK_MS = 100;

/**
 * Keeps a message above the page's main buttons for as long as it is shown. The buttons can move meanwhile, for example
 * because a dialog opens.
 */
export function keepOffButtons(toast: HTMLIonToastElement): void {
  const box = toast.shadowRoot?.querySelector('.toast-wrapper');
  if (!box) return;
  let lift = 0;
  const place = () => {
    const { bottom, height } = box.getBoundingClientRect();
    const lowest = bottom + lift;
    const needed = Math.round(lowest - lowestFree(lowest, height));
    if (needed !== lift) toast.style.translate = `0 ${-needed}px`;
    lift = needed;
  };
  const following = setInterval(() => {
    if (toast.isConnected) place();
    else clearInterval(following);
  }, LOOK_MS);
  // The observer runs before the first frame is painted, so the message never appears in the wrong place.
  new ResizeObserver(place).observe(box);
}

/** Returns the lowest position for the message's lower edge, at `lowest` or above, at which no buttons are covered. */
function lowestFree(lowest: number, height: number): number {
  return Array.from(document.querySelectorAll(BUTTON_BARS), (bar) => bar.getBoundingClientRect())
    .sort((one, other) => other.bottom - one.bottom)
    .reduce((edge, bar) => (bar.top < edge && bar.bottom > edge - height ? bar.top - GAP_PX : edge), lowest);
}
