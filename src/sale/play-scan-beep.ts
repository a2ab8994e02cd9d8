/**
 * Beeps when a product is refused, because the cashier may be looking at the products and not at the message on the
 * screen.
 */
export function playScanBeep(): void {
  // If the browser doesn't allow the sound, ignore the error, because the cashier still sees the message.
  new Audio('assets/audio/pristine.mp3').play().catch(() => undefined);
}
