import { HttpErrorResponse } from '@angular/common/http';

/** Returns the message that the back end sent with an error, or `undefined` if it sent none. */
export function refusalMessage(error: unknown): string | undefined {
  // Status 0 means that the back end didn't answer. The error then contains a message from the browser, such as "Failed
  // to fetch", which means nothing to the cashier.
  if (!(error instanceof HttpErrorResponse) || error.status === 0) return undefined;
  const message = (error.error as { readonly message?: unknown } | null)?.message;
  return typeof message === 'string' && message !== '' ? message : undefined;
}
