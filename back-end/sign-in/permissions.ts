import type { Context } from 'hono';
import { refuse } from '../http/request';
import type { Identified } from './identified';

/**
 * Refuses a request with status 403 if the user lacks the permission. The app already hides forbidden actions, but
 * someone could send the request without the app.
 */
export function checkPermission(c: Context<Identified>, permission: string): void {
  if (!c.var.user.permissions.includes(permission)) refuse(403, 'You are not allowed to do this.');
}
