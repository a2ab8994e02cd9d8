import { Hono } from 'hono';
import { numberOf } from '../http/fields';
import type { BackEnd } from '../state';

/** Route from which a device loads the push messages that it hasn't received yet. */
export function pushRoutes(backEnd: BackEnd): Hono {
  const routes = new Hono();
  routes.get('/', (c) => {
    const after = numberOf(c.req.query('after')) ?? 0;
    return c.json(backEnd.state.pushes.filter((push) => push.n > after));
  });
  return routes;
}

export function sendPush({ state, announcements }: BackEnd, data: Readonly<Record<string, unknown>>): number {
  const n = (state.pushes.at(-1)?.n ?? 0) + 1;
  state.pushes.push({ n, data });
  announcements.announce('push');
  return n;
}
