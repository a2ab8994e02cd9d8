/**
 * After a tap has closed a dialog, another tap within this time is ignored, because it is probably the second half of a
 * double tap.
 */
const SECOND_TAP_MS = 500;
/** The second tap of a double tap is at most this far from the first one. */
const REACH_PX = 48;

/**
 * Blocks taps around the finger for a moment. Call this when a tap has closed a dialog. If the user has tapped twice,
 * the second tap would otherwise press whatever is below the dialog, such as a product.
 */
export function dropSecondTap({ clientX, clientY }: PointerEvent): void {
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
  document.body.append(cover);
  setTimeout(() => cover.remove(), SECOND_TAP_MS);
}
