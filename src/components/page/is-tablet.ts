/**
 * Whether the screen has room for two columns. Call this once, when a page is created. Otherwise turning the device or
 * opening the on-screen keyboard would rearrange the page while the cashier works.
 */
export function isTablet(): boolean {
  return innerWidth >= 768 && Math.min(screen.width, screen.height) >= 600;
}
