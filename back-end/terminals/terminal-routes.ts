import { randomUUID } from 'node:crypto';
import { Hono } from 'hono';
import { textOf } from '../http/fields';
import { bodyOf, refuse, type Identified } from '../http/request';

/** The vendor's side of card terminals, as far as a till that has one needs it. */
export function terminalRoutes(): Hono<Identified> {
  const routes = new Hono<Identified>();
  routes.post('/payments/nearpay/auth', async (c) => {
    if (c.var.merchant.terminalMerchantId === undefined) refuse(403, 'This merchant has no card terminals.');
    const terminal = textOf((await bodyOf(c)).terminal_id) || refuse(400, 'terminal_id is missing.');
    return c.json({ token: `terminal-${terminal}-${randomUUID()}` });
  });
  return routes;
}
