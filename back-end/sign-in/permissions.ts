import type { Context } from 'hono';
import { refuse } from '../http/request';
import type { Identified } from './identified';

/** Rights are checked here as well: a till may show a button that it shouldn't. */
export function checkPermission(c: Context<Identified>, permission: string): void {
  if (!c.var.user.permissions.includes(permission)) refuse(403, 'You are not allowed to do this.');
}
