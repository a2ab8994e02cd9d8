/*
 * Answers the HTTP requests for returns and debt payments, with an older and a newer path for
 * each. A return request is first turned into a counter, which holds the permission check,
 * register, stock location and time, and then goes to `acceptReturn`. The stored result is
 * converted to the shape of the API that asked. The newer answers are wrapped in `data`.
 */
import { Hono, type Context } from 'hono';
import { numberOf, type Fields } from '../http/fields';
import { bodyOf, idParam } from '../http/request';
import type { Identified } from '../sign-in/identified';
import { newerInvoice } from '../invoices/newer-invoice';
import { registerOf } from '../sales/named-records';
import { olderInvoice } from '../sales/older-invoice';
import { checkPermission } from '../sign-in/permissions';
import type { BackEnd } from '../state';
import { acceptReturn } from './accept-return';
import { collectDebt } from './collect-debt';

/** Routes for returns, and for payments with which customers settle their debts. */
export function returnRoutes(backEnd: BackEnd): Hono<Identified> {
  const counterOf = (c: Context<Identified>, registerId: number, locationId?: number) => {
    checkPermission(c, 'pos.sales_screen.return');
    const { merchant, user } = c.var;
    const register = registerOf(merchant, registerId);
    // A location from the request counts only if it belongs to this merchant. The older route
    // passes none, so `undefined` matches nothing and the register's own location is used.
    const place = merchant.locations.find(({ id }) => id === locationId)?.id ?? register.locationId;
    return { backEnd, merchant, user, register, locationId: place, at: new Date() };
  };

  const routes = new Hono<Identified>();
  routes
    .post('/pos/registers/:id/return', async (c) => {
      const counter = counterOf(c, idParam(c));
      return c.json(olderInvoice(c.var.merchant, acceptReturn(counter, 'older', await bodyOf(c))));
    })
    .post('/vostane/pos/return', async (c) => {
      // Here the register id is in the body, so the body must be read before the counter can be
      // built.
      const body = await bodyOf(c);
      const counter = counterOf(c, numberOf(body.registerId) ?? 0, numberOf(body.stockLocationId));
      return c.json({ data: newerInvoice(c.var.merchant, acceptReturn(counter, 'newer', body)) });
    })
    .post('/payments/receive-debit-from-customer', async (c) => c.json(collect(c, await bodyOf(c))))
    .post('/vostane/customers/receive-debit', async (c) => c.json({ data: collect(c, await bodyOf(c)) }));
  return routes;
}

function collect(c: Context<Identified>, body: Fields) {
  checkPermission(c, 'pos.payment.post_payment');
  return { paymentNumbers: collectDebt(c.var.merchant, c.var.user, body).map(({ number }) => number) };
}
