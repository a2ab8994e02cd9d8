import type { Context } from 'hono';
import { HTTPException } from 'hono/http-exception';
import type { ContentfulStatusCode } from 'hono/utils/http-status';
import { isFields, listOf, numberOf, type Fields } from './fields';

/** Ends the request with an error. The app may show the message to the cashier. */
export function refuse(status: ContentfulStatusCode, message: string): never {
  throw new HTTPException(status, { message });
}

/** Returns the JSON body of a request, or an empty object if the request has no body. */
export async function bodyOf(c: Context): Promise<Fields> {
  const body = await jsonOf(c, {});
  return isFields(body) ? body : refuse(400, 'The body must be a JSON object.');
}

export async function listBodyOf(c: Context): Promise<readonly unknown[]> {
  const body = await jsonOf(c, []);
  if (!Array.isArray(body)) refuse(400, 'The body must be a JSON array.');
  return listOf(body);
}

async function jsonOf(c: Context, missing: unknown): Promise<unknown> {
  const text = await c.req.text();
  if (text === '') return missing;
  try {
    return JSON.parse(text);
  } catch {
    return refuse(400, 'The body is not valid JSON.');
  }
}

/** Returns the ID from the path of the request. If the ID isn't a number, the request ends with status 404. */
export function idParam(c: Context, name = 'id'): number {
  return numberOf(c.req.param(name)) ?? refuse(404, `Unknown ${name}.`);
}

/**
 * Reads `offset` and `limit` from the query of a request for a list. Negative values become 0, and `limit` is at most
 * 1000.
 */
export function pageOf(c: Context, defaultLimit: number): { offset: number; limit: number } {
  const offset = numberOf(c.req.query('offset')) ?? 0;
  const limit = numberOf(c.req.query('limit')) ?? defaultLimit;
  return { offset: Math.max(0, Math.trunc(offset)), limit: Math.min(1000, Math.max(0, Math.trunc(limit))) };
}
