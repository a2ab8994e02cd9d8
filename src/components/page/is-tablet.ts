/**
 * Whether the screen has room for two columns. Call this only once per page, so that the layout doesn't change when the
 * device is turned.
 */
export function isTablet(): boolean {
  return innerWidth >= 768 && Math.min(screen.width, screen.height) >= 600;
}
