/** Goes with the message about a refused product, for a cashier who looks at the goods. */
export function playScanBeep(): void {
  // A device that may not make a sound still shows the message.
  new Audio('assets/audio/pristine.mp3').play().catch(() => undefined);
}
