import { HttpErrorResponse } from '@angular/common/http';

/** What the back end itself says about a request that failed; nothing when it said nothing. */
export function refusalMessage(error: unknown): string | undefined {
  if (!(error instanceof HttpErrorResponse)) return undefined;
  const message = (error.error as { readonly message?: unknown } | null)?.message;
  return typeof message === 'string' && message !== '' ? message : undefined;
}
