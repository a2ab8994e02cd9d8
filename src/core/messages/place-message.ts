/** The elements over which toast messages appear, such as a page's title or search field. */
const PLACES = '[data-messages]';
/**
 * The elements that toast messages must not cover, because they contain important buttons: the footers of pages, and
 * all elements marked with `data-buttons`.
 */
const BUTTON_BARS = 'ion-footer, [data-buttons]';
const GAP_PX = 8;
/** How often an open message checks its position. It has to move away quickly when a button appears behind it. */
const CHECK_INTERVAL_MS = 100;

/**
 * Keeps a toast message over the element marked with `data-messages`. On pages without such an element, keeps the
 * message above important buttons.
 */
export function placeMessage(toast: HTMLIonToastElement): void {
  const box = toast.shadowRoot?.querySelector('.toast-wrapper');
  if (!box) return;
  let lift = 0;
  const place = () => {
    const reserved = findPlace();
    toast.classList.toggle('in-place', reserved !== undefined);
    // If the page has no element for messages, give the message its normal width. Otherwise, it would keep the width of
    // an element on the previous page.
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
  // The observer calls `place` before the browser first draws the message. Otherwise, the message would appear in the
  // wrong position for a moment.
  new ResizeObserver(place).observe(toast);
  // The message may cover the search field, so a tap on the message also counts as a tap on the field.
  toast.addEventListener('click', () => {
    const reserved = findPlace();
    // While a dialog is open, the page behind it has `aria-hidden` and must not react to taps.
    if (!reserved?.closest('[aria-hidden="true"]')) reserved?.click();
  });
}

/** Returns the element over which to place a message. While a dialog is open, this is an element of the dialog. */
function findPlace(): HTMLElement | undefined {
  const places = Array.from(document.querySelectorAll<HTMLElement>(PLACES)).filter((place) =>
    place.checkVisibility(),
  );
  const inPage = places.findLast((place) => !place.closest('ion-modal, ion-popover'));
  return inPage?.closest('[aria-hidden="true"]') ? places.at(-1) : inPage;
}

/** Makes the message as wide as the element. Returns the position of the message's upper edge in pixels. */
function alignWith(place: HTMLElement, toast: HTMLElement, box: Element): number {
  const own = place.getBoundingClientRect();
  const toolbar = place.closest('ion-toolbar, header');
  toast.classList.toggle('in-toolbar', toolbar !== null);
  const bar = (toolbar ?? place).getBoundingClientRect();
  const middle = (own.top + own.bottom) / 2;
  const room = 2 * (bar.bottom - middle);
  stretch(toast, own);
  // If the text doesn't fit, make the message as wide as the whole toolbar, even if it then covers buttons.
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
 * Returns the position of a message's lower edge: `lowest` or, if important buttons are there, a position above them.
 */
function lowestFree(lowest: number, height: number): number {
  return Array.from(document.querySelectorAll(BUTTON_BARS), (bar) => bar.getBoundingClientRect())
    .sort((one, other) => other.bottom - one.bottom)
    .reduce((edge, bar) => (bar.top < edge && bar.bottom > edge - height ? bar.top - GAP_PX : edge), lowest);
}
