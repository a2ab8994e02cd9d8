import type { Context } from 'hono';
import { HTTPException } from 'hono/http-exception';
import type { ContentfulStatusCode } from 'hono/utils/http-status';
import { isFields, listOf, numberOf, type Fields } from './fields';

/** Ends the request with a status and a message that the cashier may see. */
export function refuse(status: ContentfulStatusCode, message: string): never {
  throw new HTTPException(status, { message });
}

/** The JSON body of a request; a missing body counts as an empty record. */
export async function bodyOf(c: Context): Promise<Fields> {
  const body = await jsonOf(c, {});
  return isFields(body) ? body : refuse(400, 'The body must be a JSON record.');
}

export async function listBodyOf(c: Context): Promise<readonly unknown[]> {
  const body = await jsonOf(c, []);
  if (!Array.isArray(body)) refuse(400, 'The body must be a JSON list.');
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

/** The id in a path; anything but a number can't be known here. */
export function idParam(c: Context, name = 'id'): number {
  return numberOf(c.req.param(name)) ?? refuse(404, `Unknown ${name}.`);
}

/** `offset` and `limit` of a list, kept within reason. */
export function pageOf(c: Context, defaultLimit: number): { offset: number; limit: number } {
  const offset = numberOf(c.req.query('offset')) ?? 0;
  const limit = numberOf(c.req.query('limit')) ?? defaultLimit;
  return { offset: Math.max(0, Math.trunc(offset)), limit: Math.min(1000, Math.max(0, Math.trunc(limit))) };
}
