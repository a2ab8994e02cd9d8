/**
 * The elements over which toast messages appear, such as a page's title, search field or cart. The HTML of the pages
 * marks these elements with `data-messages`.
 */
const PLACES = '[data-messages]';
/**
 * The elements that toast messages must not cover, because they contain important buttons: the footers of pages, and
 * all elements marked with `data-buttons`.
 */
const BUTTON_BARS = 'ion-footer, [data-buttons]';
const GAP_PX = 8;
/**
 * How often the app checks the position of an open message. The interval is short, so that a message that covers a new
 * button moves away before the user tries to tap the button.
 */
const CHECK_INTERVAL_MS = 100;

/**
 * Places a toast message over the element that the page has marked with `data-messages`. If the page has no such
 * element, moves the message up until it covers no important buttons. Updates the position while the message is open,
 * because the marked element or the buttons can move.
 */
export function placeMessage(toast: HTMLIonToastElement): void {
  const box = toast.shadowRoot?.querySelector('.toast-wrapper');
  if (!box) return;
  let lift = 0;
  const place = () => {
    const reserved = findPlace();
    toast.classList.toggle('in-place', reserved !== undefined);
    // If the page has no element for messages, reset the message to its normal width. The message may still be as wide
    // as an element on the previous page.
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
  // Use an observer to place the message, because it calls `place` before the browser first draws the message. With a
  // later call, the message would appear in the wrong position for a moment.
  new ResizeObserver(place).observe(toast);
  // If the message covers the search field, a tap on the message also counts as a tap on the field. This doesn't apply
  // while a dialog is open, because the page below a dialog must not react to taps.
  toast.addEventListener('click', () => {
    const reserved = findPlace();
    if (!reserved?.closest('[aria-hidden="true"]')) reserved?.click();
  });
}

/**
 * Returns the element over which to place a message. While a dialog is open, this is an element of the dialog,
 * otherwise an element of the page. A dialog that is closing doesn't count as open, so that the message moves to the
 * page at once.
 */
function findPlace(): HTMLElement | undefined {
  const places = Array.from(document.querySelectorAll<HTMLElement>(PLACES)).filter((place) =>
    place.checkVisibility(),
  );
  const inPage = places.findLast((place) => !place.closest('ion-modal, ion-popover'));
  return inPage?.closest('[aria-hidden="true"]') ? places.at(-1) : inPage;
}

/**
 * Makes the message (`toast`) as wide as `place`, the element that it covers. Returns the distance in pixels from the
 * top of the screen to the top of the message.
 */
function alignWith(place: HTMLElement, toast: HTMLElement, box: Element): number {
  const own = place.getBoundingClientRect();
  const toolbar = place.closest('ion-toolbar, header');
  toast.classList.toggle('in-toolbar', toolbar !== null);
  const bar = (toolbar ?? place).getBoundingClientRect();
  const middle = (own.top + own.bottom) / 2;
  const room = 2 * (bar.bottom - middle);
  stretch(toast, own);
  // If the text needs more lines than fit into the toolbar, make the message as wide as the whole toolbar. The message
  // then covers the toolbar's buttons until it closes.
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
 * Returns the position for the lower edge of a message, in pixels from the top of the window. This is `lowest` or, if
 * the message would cover important buttons there, the next free position above.
 */
function lowestFree(lowest: number, height: number): number {
  return Array.from(document.querySelectorAll(BUTTON_BARS), (bar) => bar.getBoundingClientRect())
    .sort((one, other) => other.bottom - one.bottom)
    .reduce((edge, bar) => (bar.top < edge && bar.bottom > edge - height ? bar.top - GAP_PX : edge), lowest);
}
