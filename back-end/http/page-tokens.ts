import { textOf } from './fields';
import { refuse } from './request';

/**
 * Returns the token with which the app requests the next page of a list. `after` is the position where the current page
 * ends. The token works only for this list and for the merchant with this `schemaName`.
 */
export function pageToken(list: string, schemaName: string, after: number): string {
  return Buffer.from(JSON.stringify([list, schemaName, after])).toString('base64url');
}

/**
 * Returns the position where the previous page of a list ended. The page token contains this position. Without a token,
 * the result is 0, and the list starts with its first page.
 */
export function readPageToken(list: string, schemaName: string, token: unknown): number {
  if (token === undefined || token === null || token === '') return 0;
  const text = Buffer.from(textOf(token) ?? '', 'base64url').toString();
  const after = /,(\d+)\]$/.exec(text)?.[1];
  if (after === undefined || pageToken(list, schemaName, Number(after)) !== token)
    refuse(400, 'Unknown page token.');
  return Number(after);
}
