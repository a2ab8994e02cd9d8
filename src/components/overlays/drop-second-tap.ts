/** The second tap of an accidental double tap comes at most this long after the first one. */
const SECOND_TAP_MS = 500;
/** The second tap of a double tap is at most this far from the first one. */
const REACH_PX = 48;
/**
 * The user needs this time to notice that a dialog has opened or closed. On a slow network, this can happen long after
 * the tap, and an impatient user may be tapping the same button again at this very moment.
 */
const NOTICE_MS = 300;

/**
 * Blocks taps around the user's last tap for a moment. Call this when a dialog opens or closes. If the user has tapped
 * twice, the second tap would otherwise press the button that has just appeared below the finger. For example, a double
 * tap on "Pay" would complete the sale before the cashier has seen the payment page, and a double tap on "Return" would
 * pay the money back. Taps in other places count at once.
 */
export function dropSecondTap({ clientX, clientY, timeStamp }: PointerEvent): void {
  const cover = document.createElement('div');
  Object.assign(cover.style, {
    position: 'fixed',
    // Place this invisible element above all dialogs and messages, so that it catches the second tap of an accidental
    // double tap.
    zIndex: '70000',
    left: `${clientX - REACH_PX}px`,
    top: `${clientY - REACH_PX}px`,
    width: `${2 * REACH_PX}px`,
    height: `${2 * REACH_PX}px`,
  });
  // A touch presses the element that is below the finger when the user lifts the finger. By then, this cover may have
  // been removed, so prevent the press when the touch begins.
  cover.addEventListener('touchstart', (touch) => touch.preventDefault());
  document.body.append(cover);
  const sinceTap = performance.now() - timeStamp;
  setTimeout(() => cover.remove(), Math.max(SECOND_TAP_MS - sinceTap, NOTICE_MS));
}
