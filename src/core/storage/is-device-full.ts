/** Whether a database has refused a write because the device has no room left. */
export function isDeviceFull(error: unknown): boolean {
  return error instanceof Error && error.name === 'QuotaExceededError';
}
