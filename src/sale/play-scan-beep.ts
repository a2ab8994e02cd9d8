/**
 * Beeps when a product is refused, because the cashier may be looking at the products and not at the message on the
 * screen.
 */
export function playScanBeep(): void {
  // The beep tells the cashier that a scanned product wasn't added. If the browser blocks the sound, ignore the error,
  // because the sell page also shows that the product wasn't added.
  new Audio('assets/audio/pristine.mp3').play().catch(() => undefined);
}
