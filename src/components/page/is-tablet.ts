/**
 * Whether the screen has room for two columns. Call this only once, when a page is created. Otherwise the layout would
 * change while the cashier works, for example when the device is turned or the on-screen keyboard opens.
 */
export function isTablet(): boolean {
  return innerWidth >= 768 && Math.min(screen.width, screen.height) >= 600;
}
