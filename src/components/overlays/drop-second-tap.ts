/** Later than the second tap of a double tap. */
const SECOND_TAP_MS = 500;
/** About as far as a finger strays between two taps. */
const REACH_PX = 48;

/**
 * A second tap on a button that closes a dialog would press what lies beneath, such as a product. For a moment nothing
 * can be tapped where the finger is; the rest of the page takes taps at once.
 */
export function dropSecondTap({ clientX, clientY }: PointerEvent): void {
  const cover = document.createElement('div');
  Object.assign(cover.style, {
    position: 'fixed',
    // above every dialog and message
    zIndex: '70000',
    left: `${clientX - REACH_PX}px`,
    top: `${clientY - REACH_PX}px`,
    width: `${2 * REACH_PX}px`,
    height: `${2 * REACH_PX}px`,
  });
  document.body.append(cover);
  setTimeout(() => cover.remove(), SECOND_TAP_MS);
}
