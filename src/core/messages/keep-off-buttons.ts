/** A page's footer, and whatever else says of itself that it has buttons that nothing may cover. */
const BUTTON_BARS = 'ion-footer, [data-buttons]';
const GAP_PX = 8;
/** Sooner than a finger finds a button that has just come. */
const LOOK_MS = 100;

/**
 * Holds a message above the main buttons for as long as it is there. They move meanwhile: a dialog opens, or a printer
 * reports what it hasn't printed.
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
  // Its first frame, too, is painted in the right place.
  new ResizeObserver(place).observe(box);
}

/** The lower edge of the first place, from `lowest` up, that is high enough. */
function lowestFree(lowest: number, height: number): number {
  return Array.from(document.querySelectorAll(BUTTON_BARS), (bar) => bar.getBoundingClientRect())
    .sort((one, other) => other.bottom - one.bottom)
    .reduce((edge, bar) => (bar.top < edge && bar.bottom > edge - height ? bar.top - GAP_PX : edge), lowest);
}
