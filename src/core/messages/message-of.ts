/** Returns an error's message. JavaScript can throw values of any type, so the value may not be an `Error`. */
export function messageOf(error: unknown): string {
  return error instanceof Error ? error.message : String(error);
}
