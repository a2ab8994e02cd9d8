/*
 * Checks the API clients down to the network: only the global `fetch` is replaced, so the real
 * HTTP library still merges headers, builds URLs and retries. The stub records each request and
 * fails as long as the failure counter is positive. Both are reset before each test, so the tests
 * don't depend on each other.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { CustomFieldService } from './custom-field-service';
import { PexoApiService } from './pexo-api-service';
import { PosApiService } from './pos-api-service';
import { VelmoApi } from './velmo-api';

interface Received {
  readonly method: string;
  readonly path: string;
  readonly headers: Record<string, string>;
  readonly body: string;
}

/**
 * The tests send their requests to a fake back-end service. `received` lists these requests. The service answers the
 * next `failures` requests with an error.
 */
let received: Received[];
let failures: number;
beforeEach(() => {
  received = [];
  failures = 0;
  vi.stubGlobal('fetch', async (request: Request) => {
    const { pathname, search } = new URL(request.url);
    const headers = Object.fromEntries(request.headers);
    received.push({
      method: request.method,
      path: pathname + search,
      headers,
      body: await request.clone().text(),
    });
    // The counter also drops on successful requests and may become negative, which still means
    // success. A value of 2 gives 503, 503, 200.
    return failures-- > 0 ? new Response('', { status: 503 }) : Response.json({ done: true });
  });
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

const address = 'http://service.test/v1';
const core = new PexoApiService(address, 'secret');
const user = { 'vnd.dudavovad.username': 'sara' };
const tenant = { 'tenant-id-header': '42' };

/**
 * `URLSearchParams` escapes the JSON in `filters`. The order of the fields matters, since the test
 * compares the whole path as a string.
 */
const fieldQuery = new URLSearchParams({
  sortBy: 'created_at',
  sortDirection: 'ASC',
  limit: '100',
  offset: '0',
  filters: '[{"columnName":"module","value":["product"],"matchMode":"contains"}]',
}).toString();

it.each([
  [() => core.updateProduct('sara', { id: 7 }), 'PUT', '/partner/products/7', user],
  [
    () => core.getAllProductVariant({ limit: 50, offset: 100, sortDirection: 'ASC', userName: 'sara' }),
    'GET',
    '/partner/products-v4?limit=50&offset=100&sortDirection=ASC',
    user,
  ],
  [() => core.getMainMerchantBySchema('a/b?c'), 'GET', '/merchants/main/a%2Fb%3Fc', {}],
  [() => core.getPaymentMethods(42), 'GET', '/tenant/payment-methods', tenant],
  [
    () => new CustomFieldService(address, 'secret').getAllCustomFields('product', 'token'),
    'GET',
    `/custom-field/list?${fieldQuery}`,
    { authorization: 'token' },
  ],
  [
    () => new PosApiService(address, 'secret').uninstallZatca({ schemaName: 'demo', tenantId: 42 }),
    'DELETE',
    '/zatca',
    { 'x-client-schema': 'demo', 'x-tenant-id': '42' },
  ],
])(
  'each call of an API client sends the right HTTP method, URL and headers (case %#)',
  async (call, method, path, headers) => {
    expect(await call()).toEqual({ data: { done: true }, status: 200, statusText: '' });
    // Further headers are allowed, but the array must contain exactly one request, so a repeated
    // call would fail the test.
    expect(received).toMatchObject([
      { method, path: `/v1${path}`, headers: { ...headers, 'x-api-key': 'secret' } },
    ]);
  },
);

it('an API client refuses values that would send the request to the wrong URL, such as an empty e-mail address', () => {
  // No `await` is needed, because `segment` throws before a promise exists.
  expect(() => core.getMainMerchantBySchema('..')).toThrow();
  expect(() => core.getMainMerchantByEmail('')).toThrow();
});

it('the API client retries a failed request after longer and longer delays, and never logs the API key', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  // Header names ignore case, so `X-API-Key` competes with the client's own key, which must win.
  const api = new VelmoApi(
    address,
    'secret',
    { 'X-API-Key': 'other' },
    { enable: true, maxRetry: 2, retryDelayMs: 20 },
  );
  failures = 2;
  const start = performance.now();
  expect(await api.get('/x')).toMatchObject({ status: 200 });
  // The delays are 1 × 20 ms and 2 × 20 ms, so 60 ms in total. The limit is slightly lower to
  // tolerate imprecise timers.
  expect(performance.now() - start).toBeGreaterThanOrEqual(55);
  expect(received.map(({ headers }) => headers['x-api-key'])).toEqual(['secret', 'secret', 'secret']);
  expect(log.mock.calls.map(([text]) => text as unknown)).toEqual([
    'Retrying API call:',
    'Retrying API call:',
  ]);
  expect(JSON.stringify(log.mock.calls)).not.toContain('secret');

  failures = 9;
  await expect(api.get('/x')).rejects.toMatchObject({ response: { status: 503 } });
  // Nine failures outlast the three attempts of this call, which join the three requests from
  // above.
  expect(received).toHaveLength(6);
  await expect(api.post('/x', {})).rejects.toThrow();
  const once = new VelmoApi(address, 'secret', {}, { maxRetry: 5, retryDelayMs: 1 });
  await expect(once.get('/x')).rejects.toThrow();
  // The POST request is sent once, and so is the GET request of `once`, whose configuration lacks
  // `enable`: 6 + 1 + 1 = 8.
  expect(received).toHaveLength(8);
});
