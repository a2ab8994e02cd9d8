import { Hono, type Context } from 'hono';
import { HTTPException } from 'hono/http-exception';
import type { ContentfulStatusCode } from 'hono/utils/http-status';
import { isFields, listOf, numberOf, textOf } from '../http/fields';
import { bodyOf, idParam, listBodyOf, refuse } from '../http/request';
import type { Identified } from '../sign-in/identified';
import type { BackEnd } from '../state';
import { sellNewer, storeNewer } from './newer/sell-newer';
import { olderInvoice, olderPaymentLines } from './older-invoice';
import { counterOf } from './receipt-facts';
import { sellOlder, storeOlder } from './sell-older';

/** The routes for sales in the older and the newer API, including sales that were made offline and uploaded later. */
export function salesRoutes(backEnd: BackEnd): Hono<Identified> {
  const routes = new Hono<Identified>();
  routes
    .post('/pos/registers/:id/sell', async (c) => {
      const { merchant, user } = c.var;
      const body = await bodyOf(c);
      try {
        const invoice = sellOlder(backEnd, merchant, user, idParam(c), body);
        return c.json({ ...olderInvoice(merchant, invoice), payments: olderPaymentLines(invoice) });
      } catch (error) {
        throw asAnswer(error);
      }
    })
    .post('/vostane/pos/sell', async (c) => {
      const { merchant, user } = c.var;
      const body = await bodyOf(c);
      try {
        const { snapshot } = sellNewer(backEnd, merchant, user, body);
        return c.json({ data: { invoiceSnapshot: snapshot } });
      } catch (error) {
        throw asAnswer(error);
      }
    })
    .post('/pos-service/invoices', async (c) => c.json(await storeAll(c, backEnd, storeOlder)))
    .post('/vostane/invoices/sync', async (c) => c.json(await storeAll(c, backEnd, storeNewer)))
    // Devices report the numbers of offline sales before they upload the sales, so that no other sale gets these
    // numbers.
    .post('/vostane/invoices/numbers/sync', async (c) => {
      const numbers = listOf((await bodyOf(c)).invoiceNumbers).map(String);
      for (const number of numbers) c.var.merchant.invoices.reserve('sale', counterOf(number));
      return c.json({ data: { reserved: numbers.length } });
    })
    .get('/pos/invoices/lastInvoiceNumber/Sell', (c) => c.json(c.var.merchant.invoices.counters.sale))
    .get('/payments/last-number', (c) => c.json(c.var.merchant.invoices.counters.payment));
  return routes;
}

/**
 * Stores sales that a device made offline. The result says for each sale whether it was stored. The device then deletes
 * its own copy of the stored sales.
 */
async function storeAll(
  c: Context<Identified>,
  backEnd: BackEnd,
  store: typeof storeOlder,
): Promise<boolean[]> {
  const { merchant, user } = c.var;
  const sales = await listBodyOf(c);
  return sales.map((sale) => {
    if (isRefusedByTurn(backEnd)) return false;
    try {
      if (!isFields(sale)) refuse(400, 'A sale must be a JSON object.');
      store(backEnd, merchant, user, sale);
      return true;
    } catch (error) {
      console.error('An offline sale could not be stored:', error);
      return false;
    }
  });
}

function isRefusedByTurn({ switches }: BackEnd): boolean {
  const { refusedUploads: turns } = switches;
  turns.count += 1;
  return turns.every > 0 && turns.count % turns.every === 0;
}

/**
 * Converts an error with a status and a message into an `HTTPException`, so that the app receives this status and
 * message. For any other error, the server responds with status 500.
 */
function asAnswer(error: unknown): unknown {
  const status = isFields(error) ? numberOf(error.status) : undefined;
  const message = isFields(error) ? textOf(error.message) : undefined;
  if (status === undefined || message === undefined) return error;
  return new HTTPException(status as ContentfulStatusCode, { message });
}
