/**
 * Beeps when a product is refused, because the cashier may be looking at the products and not at the message on the
 * screen.
 */
export function playScanBeep(): void {
  // The browser may block the sound. That doesn't matter, because the sell page also shows that the product wasn't
  // added.
  new Audio('assets/audio/pristine.mp3').play().catch(() => undefined);
}
