import { setTimeout as delay } from 'node:timers/promises';
import type { HttpBindings } from '@hono/node-server';
import type { MiddlewareHandler } from 'hono';
import type { BackEnd } from '../state';
import { maskSecrets } from './request-log';

/**
 * Matches the requests that store a sale, a return or a debt payment, or that close a register. Tests can discard the
 * response to such a request, to check that the app repeats the request safely.
 */
const movesMoney = /\/(sell|return|receive-debit[\w-]*|close)$/;

/**
 * Simulates a bad network. Depending on `backEnd.switches`, a request is delayed, fails, or is processed but gets no
 * response. All requests are logged.
 */
export function networkConditions(backEnd: BackEnd): MiddlewareHandler<{ Bindings: HttpBindings }> {
  return async (c, next) => {
    const at = new Date().toISOString();
    const body = c.req.method === 'GET' ? undefined : maskSecrets(await c.req.text());
    const { switches } = backEnd;
    if (switches.delayMs > 0) await delay(switches.delayMs);

    const status = failureFor(backEnd, c.req.path);
    if (status === 0) c.env.outgoing.destroy();
    if (status === undefined) await next();
    else c.res = answerWith(status || 503);
    const hasStored = c.req.method !== 'GET' && movesMoney.test(c.req.path) && c.res.ok;
    if (switches.lostSaleAnswers > 0 && hasStored) {
      switches.lostSaleAnswers -= 1;
      c.env.outgoing.destroy();
    }

    backEnd.log.add({
      at,
      method: c.req.method,
      path: c.req.path,
      query: c.req.query(),
      authorized: c.req.header('Authorization') !== undefined,
      ...(body === undefined ? {} : { body }),
      status: status ?? c.res.status,
    });
  };
}

function answerWith(status: number): Response {
  return status === 204
    ? new Response(null, { status })
    : Response.json({ message: 'This failure was requested with a dev switch.' }, { status });
}

function failureFor({ switches }: BackEnd, path: string): number | undefined {
  for (const [prefix, status] of switches.forcedStatuses) if (path.startsWith(prefix)) return status;
  if (switches.failures.remaining === 0) return undefined;
  switches.failures.remaining -= 1;
  return switches.failures.status;
}
