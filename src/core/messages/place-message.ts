/** The elements over which a page shows its messages, such as its title, its search field or the cart. */
const PLACES = '[data-messages]';
/**
 * Elements with important buttons, which messages must not cover: the footers of pages, and all elements marked with
 * `data-buttons`.
 */
const BUTTON_BARS = 'ion-footer, [data-buttons]';
const GAP_PX = 8;
/**
 * How often the message's position is checked. A user needs longer than this to tap a button that has just appeared.
 */
const CHECK_INTERVAL_MS = 100;

/**
 * Keeps a message over the page's element for messages or, if the page has none, above its main buttons. These can move
 * while the message is open, for example when a dialog opens or a list of unprinted receipts appears.
 */
export function placeMessage(toast: HTMLIonToastElement): void {
  const box = toast.shadowRoot?.querySelector('.toast-wrapper');
  if (!box) return;
  let lift = 0;
  const place = () => {
    const reserved = findPlace();
    toast.classList.toggle('in-place', reserved !== undefined);
    // The page may have changed since the last time. Without an element for messages, the message gets its normal width.
    if (!reserved) for (const side of ['--start', '--end']) toast.style.removeProperty(side);
    const top = reserved && alignWith(reserved, toast, box);
    const { bottom, height } = box.getBoundingClientRect();
    const lowest = bottom + lift;
    const needed = Math.round(lowest - (top === undefined ? lowestFree(lowest, height) : top + height));
    if (needed !== lift) toast.style.translate = `0 ${-needed}px`;
    lift = needed;
  };
  const following = setInterval(() => {
    if (toast.isConnected) place();
    else clearInterval(following);
  }, CHECK_INTERVAL_MS);
  // Place the message before the browser draws it for the first time.
  new ResizeObserver(place).observe(toast);
  // If the message covers the search field, a tap on the message is also passed on to the field. This doesn't apply
  // while a dialog is open, because the page below it gets no taps.
  toast.addEventListener('click', () => {
    const reserved = findPlace();
    if (!reserved?.closest('[aria-hidden="true"]')) reserved?.click();
  });
}

/**
 * Returns the last visible element for messages. In the document, the cart comes after the header of its page, and a
 * dialog comes after both. While a dialog is closing, the page already gets the message, so that the message doesn't
 * move afterwards.
 */
function findPlace(): HTMLElement | undefined {
  const places = Array.from(document.querySelectorAll<HTMLElement>(PLACES)).filter((place) =>
    place.checkVisibility(),
  );
  const inPage = places.findLast((place) => !place.closest('ion-modal, ion-popover'));
  return inPage?.closest('[aria-hidden="true"]') ? places.at(-1) : inPage;
}

/** Gives the message the width of the element, and returns the position for the message's upper edge in pixels. */
function alignWith(place: HTMLElement, toast: HTMLElement, box: Element): number {
  const own = place.getBoundingClientRect();
  const bar = (place.closest('ion-toolbar, header') ?? place).getBoundingClientRect();
  const middle = (own.top + own.bottom) / 2;
  const room = 2 * (bar.bottom - middle);
  stretch(toast, own);
  // A long text needs the width of the whole toolbar, and covers its buttons until the message closes.
  if (box.clientHeight > room) stretch(toast, bar);
  const height = box.clientHeight;
  return Math.max(middle - room / 2, Math.min(own.top + GAP_PX, middle - height / 2));
}

function stretch(toast: HTMLElement, { left, right }: DOMRect): void {
  const sides = [left, innerWidth - right].map((side) => `${Math.max(side, GAP_PX / 2)}px`);
  const [start = '', end = ''] = getComputedStyle(toast).direction === 'rtl' ? sides.reverse() : sides;
  toast.style.setProperty('--start', start);
  toast.style.setProperty('--end', end);
}

/**
 * Returns the lower edge of the lowest space that is free of buttons and high enough. It isn't below `lowest`.
 */
function lowestFree(lowest: number, height: number): number {
  return Array.from(document.querySelectorAll(BUTTON_BARS), (bar) => bar.getBoundingClientRect())
    .sort((one, other) => other.bottom - one.bottom)
    .reduce((edge, bar) => (bar.top < edge && bar.bottom > edge - height ? bar.top - GAP_PX : edge), lowest);
}
