/**
 * Whether there is room for two columns. A page asks once, when it is created: turning the device or
 * opening its keyboard must not throw over what the cashier is in the middle of.
 */
export function isTablet(): boolean {
  return innerWidth >= 768 && Math.min(screen.width, screen.height) >= 600;
}
