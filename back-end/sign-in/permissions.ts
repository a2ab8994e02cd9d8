import type { Context } from 'hono';
import { refuse } from '../http/request';
import type { Identified } from './identified';

/**
 * Answers with status 403 if the user lacks a permission. The app also hides such actions, but the back end must not
 * rely on this.
 */
export function checkPermission(c: Context<Identified>, permission: string): void {
  if (!c.var.user.permissions.includes(permission)) refuse(403, 'You are not allowed to do this.');
}
