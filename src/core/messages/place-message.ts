/** Where a page shows its messages: over its title or its search field, or on top of the cart. */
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
const LOOK_MS = 100;

/**
 * Keeps a message in the page's place for messages, or above the main buttons of a page without one. Both move while
 * the message is open: a dialog opens, or a printer reports what it hasn't printed.
 */
export function placeMessage(toast: HTMLIonToastElement): void {
  const box = toast.shadowRoot?.querySelector('.toast-wrapper');
  if (!box) return;
  let lift = 0;
  const place = () => {
    const reserved = findPlace();
    toast.classList.toggle('in-place', reserved !== undefined);
    const top = reserved && standIn(reserved, toast, box);
    const { bottom, height } = box.getBoundingClientRect();
    const lowest = bottom + lift;
    const needed = Math.round(lowest - (top === undefined ? lowestFree(lowest, height) : top + height));
    if (needed !== lift) toast.style.translate = `0 ${-needed}px`;
    lift = needed;
  };
  const following = setInterval(() => {
    if (toast.isConnected) place();
    else clearInterval(following);
  }, LOOK_MS);
  // Its first frame, too, is painted in the right place.
  new ResizeObserver(place).observe(toast);
  // A tap on a search field is meant for the field, though a message covers it. Under a dialog the page takes no taps.
  toast.addEventListener('click', () => {
    const reserved = findPlace();
    if (!reserved?.closest('[aria-hidden="true"]')) reserved?.click();
  });
}

/** The cart's pane comes after the header of its page, and a dialog after both. */
function findPlace(): HTMLElement | undefined {
  return Array.from(document.querySelectorAll<HTMLElement>(PLACES)).findLast((place) =>
    place.checkVisibility(),
  );
}

/** Gives the message the width of its place, and returns where its upper edge belongs. */
function standIn(place: HTMLElement, toast: HTMLElement, box: Element): number {
  const own = place.getBoundingClientRect();
  const bar = (place.closest('ion-toolbar') ?? place).getBoundingClientRect();
  const middle = (own.top + own.bottom) / 2;
  const room = 2 * (bar.bottom - middle);
  stretch(toast, own);
  // A long text needs the whole bar, though its buttons are covered until the message goes.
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

/** The lower edge of the first place, from `lowest` up, that is high enough. */
function lowestFree(lowest: number, height: number): number {
  return Array.from(document.querySelectorAll(BUTTON_BARS), (bar) => bar.getBoundingClientRect())
    .sort((one, other) => other.bottom - one.bottom)
    .reduce((edge, bar) => (bar.top < edge && bar.bottom > edge - height ? bar.top - GAP_PX : edge), lowest);
}
