/** Whether this error means that a database couldn't write because the device has no storage space left. */
export function isDeviceFull(error: unknown): boolean {
  return error instanceof Error && error.name === 'QuotaExceededError';
}
