/*
 * Offers a merchant's customers through an older and a newer API and as an offline copy. Both APIs
 * share `search` and `create` and differ only in paths and JSON layout. For the offline copy, a
 * device first gets a signed address for a packed file, which `downloadRoutes` serves, along with
 * a position marker. Later it sends the marker back and gets only the changes since then. The
 * merchant comes from the request context, or from the signature for the download.
 */
import { promisify } from 'node:util';
import { gzip } from 'node:zlib';
import { Hono } from 'hono';
import { isFields, textOf, type Fields } from '../http/fields';
import { bodyOf, pageOf, refuse } from '../http/request';
import type { Identified } from '../sign-in/identified';
import type { BackEnd, Merchant } from '../state';
import type { Customer } from './customer-book';
import { customerRecord } from './customer-record';

const downloadLifetimeSeconds = 15 * 60;

/**
 * Routes for customers. The paths that start with `/vostane` belong to a newer API, which uses the same customer list.
 */
export function customerRoutes(backEnd: BackEnd): Hono<Identified> {
  const routes = new Hono<Identified>();
  routes
    .get('/customers', (c) => {
      const { rows, total } = search(c.var.merchant, c.req.query('query') ?? '', pageOf(c, 10));
      return c.json({ result: rows, total });
    })
    .get('/customers/nextCode', (c) => c.json({ code: c.var.merchant.customers.nextCode() }))
    // The app calls the next two routes to check whether a customer code or a mobile number is still free. If no
    // customer has this code or number, the response is `null` with status 200, not an error with status 404.
    .get('/customers/getByCode/:code', (c) => {
      const code = c.req.param('code');
      return c.json(recordOrNull(c.var.merchant.customers.find((customer) => customer.code === code)));
    })
    .get('/customers/getByMobile/:number', (c) => {
      const number = c.req.param('number');
      return c.json(
        recordOrNull(c.var.merchant.customers.find(({ mobileNumber }) => mobileNumber === number)),
      );
    })
    .post('/customers', async (c) => {
      const body = await bodyOf(c);
      // The older API sends address fields at the top level of the body, so the body serves as
      // both person and address. Only the country has another name there.
      const customer = create(c.var.merchant, body, { ...body, countryKey: body.country });
      return c.json({ customer: customerRecord(customer) });
    })

    .get('/vostane/customers', (c) => {
      const { rows, total } = search(c.var.merchant, c.req.query('query') ?? '', pageOf(c, 10));
      return c.json({ data: rows, meta: { total } });
    })
    .get('/vostane/customers/next-code', (c) => c.json({ data: c.var.merchant.customers.nextCode() }))
    .get('/vostane/customers/validate', (c) => {
      // If both parameters are given, only the code is checked.
      const { code, mobileNumber } = c.req.query();
      const holder = c.var.merchant.customers.find((customer) =>
        code === undefined ? customer.mobileNumber === mobileNumber : customer.code === code,
      );
      return c.json({ data: holder?.id ?? null });
    })
    .post('/vostane/customers', async (c) => {
      const body = await bodyOf(c);
      const address = isFields(body.address) ? body.address : {};
      // Undoes the renaming in `customerRecord`: the API says `buildingNumber`, the customer book
      // `buildingNo`.
      const customer = create(c.var.merchant, body, { ...address, buildingNo: address.buildingNumber });
      return c.json({ data: customerRecord(customer) });
    })

    .get('/offline-data/customers', (c) => {
      const { schemaName, customers } = c.var.merchant;
      // The marker is taken now, but the file is built only when it is downloaded. A change in
      // between is therefore in the file and is also sent with the next changes. The device may
      // get it twice, but doesn't miss it.
      const last = markerOf(customers.changes.last);
      const time = c.req.query('time');
      if (!time) {
        // The signature is a token with the merchant's schema name as its subject.
        // `downloadRoutes` reads only this parameter, so the token, not `X-Amz-Expires`, decides
        // when the address expires.
        const signature = backEnd.tokens.issue('download', schemaName, downloadLifetimeSeconds);
        const url = new URL('/files/customers.json.gz', c.req.url);
        url.searchParams.set('X-Amz-Algorithm', 'AWS4-HMAC-SHA256');
        url.searchParams.set('X-Amz-Expires', String(downloadLifetimeSeconds));
        url.searchParams.set('X-Amz-Signature', signature);
        return c.json({ url: url.href, last });
      }
      const changes = customers.changes.after(readMarker(time)).map(({ id, action }) => {
        const customer = customers.get(id);
        // A deleted customer is no longer in the book, so only the ID is sent. The others are sent
        // as they are now, not as they were at the time of the change.
        return { action: action.toLowerCase(), id, customer: customer ? customerRecord(customer) : { id } };
      });
      return c.json({ customers: changes, last });
    });
  return routes;
}

/**
 * Route for downloading the list of all customers as a file. The app doesn't send the user's ID token with this
 * request. Instead, the URL contains a signature that identifies the merchant.
 */
export function downloadRoutes(backEnd: BackEnd): Hono {
  const routes = new Hono();
  routes.get('/customers.json.gz', async (c) => {
    // A missing signature is read as an empty string and ends in status 403, like an expired one.
    const claims = backEnd.tokens.read(c.req.query('X-Amz-Signature') ?? '', 'download');
    const merchant = claims && backEnd.state.merchants.get(claims.sub);
    if (!merchant) refuse(403, 'This address has expired.');
    const file = JSON.stringify({ customers: merchant.customers.all().map(customerRecord) });
    // Don't set the Content-Encoding header. It would make the browser unpack the file, but the app expects the packed
    // file and unpacks it itself.
    c.header('Content-Type', 'application/octet-stream');
    // Level 1 is the fastest compression, at the cost of a larger file. The asynchronous `gzip`
    // keeps the server free for other requests meanwhile.
    return c.body(new Uint8Array(await promisify(gzip)(file, { level: 1 })));
  });
  return routes;
}

function recordOrNull(customer: Customer | undefined) {
  return customer ? customerRecord(customer) : null;
}

/**
 * Finds the text anywhere in the name, code or mobile number, ignoring case. An empty query
 * matches every customer. `total` counts all matches, not just the page: with 25 matches, offset
 * 20 and limit 10, there are 5 rows and `total` is 25.
 */
function search(
  { customers }: Merchant,
  query: string,
  { offset, limit }: { offset: number; limit: number },
) {
  const text = query.toLowerCase();
  const found = customers
    .all()
    .filter(({ name, code, mobileNumber }) =>
      [name, code, mobileNumber].some((field) => field?.toLowerCase().includes(text)),
    );
  return { rows: found.slice(offset, offset + limit).map(customerRecord), total: found.length };
}

/**
 * Both APIs add customers here, so both keep codes and mobile numbers unique within the merchant.
 * `refuse` ends the request, so nothing is stored unless all checks pass. There is no `await`
 * between the checks and `add`, so no other request can take the code in between.
 */
function create({ customers }: Merchant, person: Fields, address: Fields): Customer {
  // Text is trimmed, and blank text counts as missing: a code of two spaces gets the next free
  // code instead.
  const field = (source: Fields, name: string) => textOf(source[name])?.trim() || undefined;
  const name = field(person, 'name') ?? refuse(400, 'The name is missing.');
  const code = field(person, 'code') ?? customers.nextCode();
  const mobileNumber = field(person, 'mobileNumber');
  if (customers.find((customer) => customer.code === code)) refuse(409, `The code ${code} is taken.`);
  if (mobileNumber && customers.find((customer) => customer.mobileNumber === mobileNumber)) {
    refuse(409, `The mobile number ${mobileNumber} is taken.`);
  }
  // Only the listed fields are copied, so other fields in the body, such as an `id`, are ignored.
  const others = ['email', 'vatNumber', 'birthDate', 'gender', 'notes'];
  const places = ['countryKey', 'city', 'district', 'streetName', 'buildingNo', 'additionalNumber', 'zip'];
  return customers.add({
    name,
    code,
    ...(mobileNumber && { mobileNumber }),
    ...filled(others.map((key) => [key, field(person, key)])),
    ...filled(places.map((key) => [key, field(address, key)])),
  });
}

/**
 * Drops keys without a value, so that they are absent from the stored customer instead of being
 * `undefined`.
 */
function filled(entries: [string, string | undefined][]): Record<string, string> {
  return Object.fromEntries(entries.filter((entry): entry is [string, string] => entry[1] !== undefined));
}

/**
 * `readMarker` reverses this: 12 becomes 'c12' and back. It refuses other forms, such as '12' or
 * 'c-1', with status 400.
 */
function markerOf(n: number): string {
  return `c${n}`;
}

function readMarker(marker: string): number {
  return /^c\d+$/.test(marker) ? Number(marker.slice(1)) : refuse(400, 'The position marker is not valid.');
}
