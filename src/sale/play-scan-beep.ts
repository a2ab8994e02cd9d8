/**
 * Beeps when a product is refused, because the cashier may be looking at the products and not at the message on the
 * screen.
 */
export function playScanBeep(): void {
  // The browser may refuse to play the sound. Ignore this error, because the sell page still shows the cashier that the
  // product was refused.
  new Audio('assets/audio/pristine.mp3').play().catch(() => undefined);
}
