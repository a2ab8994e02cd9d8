/*
 * Builds a router whose handlers change one shared `backEnd` object: its switches, state, log,
 * printers and tokens. A typical handler reads the JSON body, converts the unchecked fields with
 * `numberOf` or `textOf`, looks up a user or merchant, and then makes its change. A failed lookup
 * ends in `refuse`, which never returns a value, so the code after it can rely on the result.
 * Switches take effect elsewhere, for example in `networkConditions` and `largeAnswer`, which read
 * them for each request. A reset replaces `backEnd.state` and `backEnd.switches`, so handlers must
 * read both from `backEnd` on each request and not keep a reference.
 */
import { type Context, Hono } from 'hono';
import { withoutTax } from './catalogue/prices';
import { addDocument, timestamp } from './cloud/document-store';
import { sendPush } from './cloud/push';
import { isFields, numberOf, textOf, type Fields } from './http/fields';
import { bodyOf, refuse } from './http/request';
import { moveSellingSession } from './registers/registers';
import { defaultSwitches, type BackEnd, type Merchant, type State, type User } from './state';
import { dealStages } from './terminals/card-terminal';
import { reachStage } from './terminals/card-terminals';

/**
 * Routes that change how the back end behaves while it runs, for development and tests. These routes need no sign-in:
 * any program on this machine may call them.
 */
export function devSwitchRoutes(backEnd: BackEnd, seed: () => State): Hono {
  // A missing or null `email` selects the manager. Any other value must match a user exactly, or
  // the request ends with 404.
  const userIn = (body: Fields): User =>
    backEnd.state.users.find((user) => user.email === (body.email ?? 'manager@example.com')) ??
    refuse(404, 'Unknown user.');
  // `textOf` turns a value that isn't a string into `undefined`, so such a `merchant` selects
  // "demo", just like a missing one.
  const merchantIn = (body: Fields): Merchant =>
    backEnd.state.merchants.get(textOf(body.merchant) ?? 'demo') ?? refuse(404, 'Unknown merchant.');
  const done = { done: true };

  const routes = new Hono();
  routes
    .post('/reset', (c) => {
      backEnd.state = seed();
      backEnd.switches = defaultSwitches();
      backEnd.log.clear();
      backEnd.printers.reset();
      // Announce the topics only after the state has been replaced, so that a listener that reads
      // again finds the new data.
      for (const topic of ['flags', 'documents/notifications', 'documents/users']) {
        backEnd.announcements.announce(topic);
      }
      return c.json(done);
    })
    .get('/log', (c) => c.json(backEnd.log.list(c.req.query('method'), c.req.query('path'))))
    .delete('/log', (c) => {
      backEnd.log.clear();
      return c.json(done);
    })

    .post('/slow', async (c) => {
      // A body without `ms` sets the delay to 0, which switches it off.
      backEnd.switches.delayMs = numberOf((await fieldsOf(c, 'ms')).ms) ?? 0;
      return c.json(done);
    })
    .post('/fail', async (c) => {
      const { next, status } = await fieldsOf(c, 'next', 'status');
      // `failureFor` lowers `remaining` by one for each request that it fails. For example, `next`
      // 2 and `status` 500 make two requests fail with 500. A status of 0 is kept, because `??`
      // replaces only null and undefined, and `networkConditions` then drops the connection.
      // Requests that match a forced status don't count.
      backEnd.switches.failures = { remaining: numberOf(next) ?? 1, status: numberOf(status) ?? 503 };
      return c.json(done);
    })
    .post('/status', async (c) => {
      const { path, status } = await fieldsOf(c, 'path', 'status');
      const prefix = textOf(path) ?? refuse(400, 'path is missing.');
      const forced = numberOf(status);
      // Leaving out `status` lifts the rule for this prefix. The prefix must be the same text as
      // before, because it is the key of the entry.
      if (forced === undefined) backEnd.switches.forcedStatuses.delete(prefix);
      else backEnd.switches.forcedStatuses.set(prefix, forced);
      return c.json(done);
    })
    .post('/lose-sale-answers', async (c) => {
      // `networkConditions` lowers this number only after a request that moves money has
      // succeeded. The sale is therefore stored, although the app gets no response.
      backEnd.switches.lostSaleAnswers = numberOf((await fieldsOf(c, 'next')).next) ?? 1;
      return c.json(done);
    })
    .post('/refuse-uploads', async (c) => {
      // The new object also starts the count at 0 again, even if `every` stays the same.
      backEnd.switches.refusedUploads = {
        every: numberOf((await fieldsOf(c, 'every')).every) ?? 3,
        count: 0,
      };
      return c.json(done);
    })
    .post('/gzip', async (c) => {
      // Only an explicit `false` turns compression off, so an empty body turns it back on.
      // `/user-pool` works the other way round: only an explicit `true` takes the pool down.
      backEnd.switches.gzip = (await fieldsOf(c, 'on')).on !== false;
      return c.json(done);
    })

    .post('/user-pool', async (c) => {
      backEnd.switches.userPoolDown = (await fieldsOf(c, 'down')).down === true;
      return c.json(done);
    })
    .post('/token-lifetime', async (c) => {
      // Take the fallback from fresh defaults, not from the current switches, so that an empty
      // body restores the normal lifetime.
      const { tokenLifetimeSeconds } = defaultSwitches();
      backEnd.switches.tokenLifetimeSeconds =
        numberOf((await fieldsOf(c, 'seconds')).seconds) ?? tokenLifetimeSeconds;
      return c.json(done);
    })
    .post('/expire-token', async (c) => {
      backEnd.tokens.expire(String(userIn(await fieldsOf(c, 'email')).id));
      return c.json(done);
    })

    .post('/flag', async (c) => {
      const body = await fieldsOf(c, 'email', 'flag', 'on');
      const flag = textOf(body.flag) ?? refuse(400, 'flag is missing.');
      // A missing `on` switches the flag off. The change must come before the announcement, or
      // listeners could read the old value.
      userIn(body).flags[flag] = body.on === true;
      backEnd.announcements.announce('flags');
      return c.json(done);
    })
    .post('/remote-configuration', async (c) => {
      const { remoteConfiguration } = backEnd.state;
      const changes = Object.entries(await bodyOf(c));
      for (const [key, value] of changes) {
        // The known keys are those of the configuration itself, so this route reads the body with
        // `bodyOf` and checks the keys here. The check also narrows the type of `key` for the
        // assignment below.
        if (!isKeyOf(remoteConfiguration, key)) refuse(400, `Unknown key ${key}.`);
        // Values are stored as text. A string stays as it is, while `true` becomes "true" and `{
        // a: 1 }` becomes the JSON text `{"a":1}`.
        remoteConfiguration[key] = textOf(value) ?? JSON.stringify(value);
      }
      return c.json(remoteConfiguration);
    })
    .post('/notification', async (c) => {
      // `data` is taken out because it is merged into `m.d`. With `data` of `{ name: 'Mug' }`, the
      // name changes and the stock location stays "Riyadh Main". The other fields are spread last,
      // so they replace the defaults, and a field `m` replaces the whole message, including the
      // merged `data`.
      const { data, ...fields } = await bodyOf(c);
      const id = addDocument(backEnd, 'notifications', {
        s: false,
        create: timestamp(new Date()),
        oid: ['demo'],
        src: 'Inventory',
        t: 'Out of Stock',
        m: { d: { name: 'Umbrella', stockLocationName: 'Riyadh Main', ...(isFields(data) ? data : {}) } },
        ...fields,
      });
      return c.json({ id });
    })
    .post('/push', async (c) => {
      const sample = { type: 'message', title: 'Hello', summaryText: 'A message from the back office.' };
      return c.json({ n: sendPush(backEnd, { ...sample, ...(await bodyOf(c)) }) });
    })

    .post('/take-register', async (c) => {
      const body = await fieldsOf(c, 'registerId', 'email', 'merchant');
      const merchant = merchantIn(body);
      const id = numberOf(body.registerId);
      const register = merchant.registers.find((candidate) => candidate.id === id);
      if (!register) refuse(404, 'Unknown register.');
      // The time in the token makes it differ from the token of an earlier call, so the register
      // sees a new device each time. An unknown user is refused here, before the session moves.
      const session = { token: `another-device-${Date.now()}`, userId: userIn(body).id };
      moveSellingSession(backEnd, merchant, register, session);
      return c.json(session);
    })
    // In production, the vendor of the card terminals tells the back end whether a terminal is connected. In
    // development, the app's simulated terminal calls this route instead.
    .put('/terminals/:tid', async (c) => {
      const connected = (await fieldsOf(c, 'is_connected')).is_connected === true;
      // The path contains only the terminal's `tid` and no merchant, so the terminals of all
      // merchants are searched.
      const all = [...backEnd.state.merchants.values()].flatMap(({ terminals }) => terminals);
      const terminal = all.find(({ tid }) => tid === c.req.param('tid')) ?? refuse(404, 'Unknown terminal.');
      terminal.isConnected = connected;
      return c.json(done);
    })
    // In production, the vendor of the card terminals tells the back end when a card was charged. In development, the
    // app's simulated terminal calls this route instead. `reference` is the ID of the sale.
    .post('/charge', async (c) => {
      const reference = textOf((await bodyOf(c)).reference) ?? refuse(400, 'reference is missing.');
      // The request doesn't say which merchant made the sale, so the reference is passed to the
      // invoices of each merchant.
      for (const { invoices } of backEnd.state.merchants.values()) invoices.confirmCharge(reference);
      return c.json(done);
    })
    .post('/terminals', async (c) => {
      const body = await fieldsOf(c, 'busy', 'merchant');
      for (const terminal of merchantIn(body).terminals) terminal.isConnected = body.busy === true;
      return c.json(done);
    })
    .post('/payment-product', async (c) => {
      const body = await fieldsOf(c, 'stage', 'merchant');
      // Searching the known stages, instead of casting `body.stage`, gives a value with the right
      // type, or `undefined` for an unknown stage.
      const stage = ([...dealStages, 'canceled'] as const).find((known) => known === body.stage);
      reachStage(merchantIn(body), stage ?? refuse(400, 'Unknown stage.'));
      return c.json(done);
    })
    .post('/catalogue', async (c) => {
      const body = await fieldsOf(c, 'variants', 'pageRows', 'merchant');
      const { catalogue } = merchantIn(body);
      // Without `pageRows`, the current page size stays, not the default one.
      backEnd.switches.pageRows = numberOf(body.pageRows) ?? backEnd.switches.pageRows;
      const variants = numberOf(body.variants);
      // Without `variants`, the catalogue keeps its size. JSON leaves out undefined fields, so the
      // response is then an empty object.
      return c.json({ variants: variants === undefined ? undefined : catalogue.resize(variants) });
    })
    .post('/product', async (c) => {
      const body = await fieldsOf(
        c,
        'sku',
        'price',
        'extraPrice',
        'quantity',
        'locationId',
        'deleted',
        'merchant',
      );
      const merchant = merchantIn(body);
      const [id] = merchant.catalogue.withSku(textOf(body.sku));
      if (id === undefined) refuse(404, 'Unknown SKU.');
      // `deleted` takes precedence: a price or quantity in the same request is then ignored.
      if (body.deleted === true) merchant.catalogue.delete(id);
      else editProduct(merchant, id, body);
      return c.json(done);
    })
    .post('/promotion', async (c) => {
      // What remains after taking out these three fields is merged into the promotion, so a new
      // control field must be taken out here too.
      const { merchant, id: given, deleted, ...changes } = await bodyOf(c);
      const { promotions, promotionChanges } = merchantIn({ merchant }).catalogue;
      const id = numberOf(given) ?? refuse(400, 'id is missing.');
      const promotion = promotions.get(id) ?? refuse(404, 'Unknown promotion.');
      if (deleted === true) promotions.delete(id);
      else promotions.set(id, { ...promotion, ...changes });
      promotionChanges.record(id, deleted === true ? 'Deleted' : 'Updated');
      return c.json(done);
    })
    .post('/customers', async (c) => {
      const body = await fieldsOf(c, 'count', 'change', 'delete', 'merchant');
      const { customers } = merchantIn(body);
      const [count, changed, deleted] = [body.count, body.change, body.delete].map(numberOf);
      // Add customers before the IDs are read, so that the new ones can be changed or deleted by
      // the same request.
      if (count !== undefined) customers.fillUpTo(count);
      const ids = customers.all().map(({ id }) => id);
      // Change the first customers and delete the last ones, because the end-to-end tests use the customers in between.
      for (const id of ids.slice(0, changed ?? 0))
        customers.change(id, { notes: `Changed ${new Date().toISOString()}` });
      // With 10 customers and `delete` 3, the slice starts at 7 and contains the last three. With
      // 0 it starts at 10 and is empty, whereas `slice(-0)` would return all customers.
      for (const id of ids.slice(ids.length - (deleted ?? 0))) customers.delete(id);
      return c.json({ customers: customers.all().length });
    })
    .post('/prices', async (c) => {
      const body = await fieldsOf(c, 'withTax', 'merchant');
      const { prices } = merchantIn(body);
      // Prices count as including tax unless `withTax` is `false`. `editProduct` reads this mode
      // when it converts a price, so set it before sending prices to `/product`.
      prices.sellTaxation = prices.costTaxation = body.withTax === false ? 'Exclusive' : 'Inclusive';
      return c.json(prices);
    })
    .post('/settings', async (c) => {
      const { merchant, ...values } = await bodyOf(c);
      const { settings } = merchantIn({ merchant });
      // Setting names aren't checked, and values are stored as text: `false` becomes "false".
      for (const [name, value] of Object.entries(values)) settings.set(name, String(value));
      return c.json(done);
    })
    .post('/printer', async (c) => {
      const { address, mode } = await fieldsOf(c, 'address', 'mode');
      backEnd.printers.setMode(textOf(address) ?? refuse(400, 'address is missing.'), mode);
      return c.json(done);
    })
    .post('/receipt', async (c) => {
      const body = await fieldsOf(c, 'printLayout', 'printLanguage', 'merchant');
      const merchant = merchantIn(body);
      for (const name of ['printLayout', 'printLanguage']) {
        const value = textOf(body[name]);
        if (value === undefined) continue;
        // Each value is kept in two places, the merchant's settings and the templates with
        // `typeId` 1, and both must change together. A field that is missing from the request
        // leaves both as they are.
        merchant.settings.set(`pos.inv.${name}`, value);
        for (const { typeId, settings } of merchant.templates) if (typeId === 1) settings[name] = value;
      }
      return c.json(done);
    });
  return routes;
}

/**
 * Changes the price and the stock of a product, and the prices of its extras, such as cheese on a burger. If the
 * request contains no `locationId`, the change applies to all locations. If `prices.sellTaxation` is "Inclusive", the
 * prices in the request include tax.
 */
function editProduct({ catalogue, prices }: Merchant, id: number, body: Fields): void {
  // `undefined` means that the request doesn't mention the value, so it stays unchanged. A
  // quantity or price of 0 is a real value and is stored.
  const [price, quantity, locationId] = [body.price, body.quantity, body.locationId].map(numberOf);
  const extraPrice = numberOf(body.extraPrice);
  catalogue.change(id, ({ stock, extras }) => {
    for (const row of stock) {
      if (locationId !== undefined && row.locationId !== locationId) continue;
      if (quantity !== undefined) row.quantity = quantity;
      if (price !== undefined) {
        // The tax rate is looked up for each row, so one price in the request can give different
        // stored prices.
        row.retailPrice = withoutTax(price, prices.sellTaxation, catalogue.taxOf(row).rate);
      }
      if (extraPrice === undefined) continue;
      for (const extra of extras) {
        // Extras have a location of their own. With `locationId` 2, only the extras of location 2
        // change, and they use the tax rate of the product's row there.
        if (extra.locationId !== row.locationId) continue;
        extra.price = withoutTax(extraPrice, prices.sellTaxation, catalogue.taxOf(row).rate);
      }
    }
  });
}

/**
 * Reads the body of a request that a test sends to change data in the back end, such as the price of a product. Refuses
 * unknown fields. If a misspelt field such as `prise` were ignored, the price would stay the same, and the test would
 * continue with the wrong price.
 */
async function fieldsOf(c: Context, ...known: readonly string[]): Promise<Fields> {
  // Callers await this check before they change anything, so a refused request has no effect. The
  // values themselves are still unchecked.
  const body = await bodyOf(c);
  const unknown = Object.keys(body).find((field) => !known.includes(field));
  if (unknown !== undefined)
    refuse(400, `This switch has no field '${unknown}'. Its fields are: ${known.join(', ')}.`);
  return body;
}

/**
 * Accepts only the record's own keys. With the `in` operator, inherited names such as `toString`
 * would pass as well.
 */
function isKeyOf<T extends object>(record: T, key: string): key is Extract<keyof T, string> {
  return Object.hasOwn(record, key);
}
