/** Longer than the pause between the two taps of a double tap. */
const SECOND_TAP_MS = 500;
/** How far the finger may move between two taps. */
const REACH_PX = 48;

/**
 * Ignores the second tap of a double tap on a button that closes a dialog. This tap would otherwise press what is below
 * the dialog, such as a product. Only the area around the finger is blocked; the rest of the page can be tapped at
 * once.
 */
export function dropSecondTap({ clientX, clientY }: PointerEvent): void {
  const cover = document.createElement('div');
  Object.assign(cover.style, {
    position: 'fixed',
    // Above all dialogs and messages.
    zIndex: '70000',
    left: `${clientX - REACH_PX}px`,
    top: `${clientY - REACH_PX}px`,
    width: `${2 * REACH_PX}px`,
    height: `${2 * REACH_PX}px`,
  });
  document.body.append(cover);
  setTimeout(() => cover.remove(), SECOND_TAP_MS);
}
