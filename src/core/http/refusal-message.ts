import { HttpErrorResponse } from '@angular/common/http';

/** Returns the message that the back end sent with an error, or `undefined` if it sent none. */
export function refusalMessage(error: unknown): string | undefined {
  if (!(error instanceof HttpErrorResponse)) return undefined;
  const message = (error.error as { readonly message?: unknown } | null)?.message;
  return typeof message === 'string' && message !== '' ? message : undefined;
}
