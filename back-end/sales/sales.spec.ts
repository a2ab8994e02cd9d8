/*
 * Sends sales to a running test back end over HTTP, as a device would, and checks what the back
 * end then knows: the answer, the stock, the last invoice number and the report of the closed
 * register. One server and one signed-in client are shared by all tests, and the back end is reset
 * before each of them, so expected stock and totals start from the same data. The helpers build a
 * valid request that a test changes where needed, then send it as an online sale or as an offline
 * upload. Sending the same object again means repeating the sale, because the back end recognises
 * a sale by its reference.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { startTestBackEnd, type TestClient } from '../client.testing';
import { isFields, listOf, type Fields } from '../http/fields';

let cashier: TestClient;
beforeAll(async () => {
  cashier = await startTestBackEnd('cashier@example.com');
});
// The arrow function returns the promise, so the test runner waits for the reset before it starts
// the test.
beforeEach(() => cashier.ask('POST', '/api/dev/reset'));
afterAll(() => cashier.backEnd.close());

const cash = { id: 1, name: 'Cash', type: 'Cash' };
/**
 * Counts on across tests. Each call of `sale` gets a new reference; with a reused one, the back
 * end would return the stored sale instead of storing another.
 */
let references = 0;

/** Creates a request for a sale on register "Express". The customer pays the amount `paid` in cash. */
function sale(products: object[], paid: number, more: object = {}) {
  // `more` is spread last, so it can replace any field, even the payments. With `paid` 0 the list
  // of payments is empty.
  return {
    registerId: 6,
    shiftId: 6,
    userId: 3,
    customerId: null,
    taxation: 'Inclusive',
    sellType: 'Retail',
    products: products.map((product) => ({ name: 'Goods', quantity: 1, ...product })),
    payments: paid === 0 ? [] : [{ PaymentMethod: cash, amount: paid }],
    generalDiscountAmount: 0,
    generalDiscountType: 'percentage',
    transactionReferenceId: `sale-${++references}`,
    ...more,
  };
}
/**
 * The register in the path decides where an online sale is made. The `registerId` in the body
 * stays 6 even if `register` differs.
 */
const sell = (body: object, register = 6) =>
  cashier.send('POST', `/api/pos/registers/${register}/sell`, body);
const lastNumber = async () =>
  Number((await cashier.send('GET', '/api/pos/invoices/lastInvoiceNumber/Sell')).body);
/**
 * Returns one boolean for each sale, in the order of the upload.
 */
const upload = async (...sales: object[]) =>
  (await cashier.send('POST', '/api/pos-service/invoices', sales)).body;

/**
 * Returns the quantity from the first stock row, or `undefined` if the response has no such row.
 */
async function stockOf(sku: string): Promise<unknown> {
  const { body } = await cashier.send('GET', `/api/pos/locations/1/scanner/${sku}`);
  const [row] = isFields(body) ? listOf(body.ProductVariantToStockLocations) : [];
  return isFields(row) ? row.quantity : undefined;
}

it('a sale is stored only once, even if the device sends it again and also uploads it as an offline sale', async () => {
  const number = (await lastNumber()) + 1;
  // Prices include tax: 2 × 34.5 = 69, of which 60 is the net amount and 9 the tax.
  const body = sale([{ sku: '1001', price: 34.5, quantity: 2 }], 69);
  const first = await sell(body);
  expect(first).toMatchObject({
    status: 200,
    body: {
      status: 'Completed',
      totalTaxInclusive: 69,
      totalTax: 9,
      payments: [{ amount: 69, PaymentMethod: cash, debitAmount: 0 }],
      PayableInvoice: { paymentMethod: 'Cash', paymentStatus: 'Paid' },
      VariantToInvoices: [{ sku: '1001', quantity: 2, costExclusive: 30, totalInclusive: 69 }],
    },
  });
  expect(isFields(first.body) && first.body.invoiceNumber).toMatch(new RegExp(`^S20\\d{6}-${number}$`));
  expect(await sell(body)).toEqual(first);
  // The upload has the reference of the stored sale, so nothing is sold again. The stored invoice
  // only takes over the number that the device printed, and the answer is still `true`, because
  // the device may delete its copy.
  expect(
    await upload({ ...body, displayInvoiceNumber: 'S620240305-1-6-9009', completeDate: '2024-03-05' }),
  ).toEqual([true]);
  expect((await sell(body)).body).toMatchObject({ displayInvoiceNumber: 'S620240305-1-6-9009' });

  // The stock starts at 120, so 118 means that the two pieces were taken once, despite three
  // online requests and one upload.
  expect(await stockOf('1001')).toBe(118);
  expect(await lastNumber()).toBe(9009);
  const report = await cashier.ask('PUT', '/api/pos/registers/6/close', { closingLogs: [] });
  expect(report).toMatchObject({ numberOfTransactions: 1, totalSales: { amount: 60 }, totalTax: 9 });
  // Of the expected 569 in cash, 69 come from this sale. If it had been counted twice, 638 would
  // be expected.
  expect(report.paymentMethods).toContainEqual({ id: 1, name: 'Cash', expected: 569, counted: 0 });
});

it('if the response to a sale gets lost, sending the sale again does not lower the stock twice', async () => {
  const body = sale([{ sku: '1001', price: 34.5 }], 34.5);
  // The sale is stored although its answer is lost, so the second request must find it by its
  // reference. Stock of 118 instead of 119 would mean a second sale.
  await cashier.ask('POST', '/api/dev/lose-sale-answers', { next: 1 });
  await expect(sell(body)).rejects.toThrow();
  expect((await sell(body)).status).toBe(200);
  expect(await stockOf('1001')).toBe(119);
});

it('a sale whose card payment is made on the cashier’s phone stays pending until the card has been charged', async () => {
  const byPhone = { PaymentMethod: { id: 5, name: 'Velmo Pay', type: 'SoftPos' }, amount: 34.5 };
  // Each call creates a sale with its own reference, so charging one leaves the other pending.
  const attempt = () => sale([{ sku: '1001', price: 34.5 }], 0, { payments: [byPhone] });
  const [declined, charged] = [attempt(), attempt()];
  const found = async () => {
    const { result } = await cashier.ask('GET', '/api/orders/invoices?type=all&limit=100000');
    return (result as object[]).length;
  };
  const before = await found();
  await sell(declined);
  const answer = await sell(charged);
  expect(answer).toMatchObject({ status: 200, body: { status: 'Pending', totalTaxInclusive: 34.5 } });
  expect(await sell(charged)).toEqual(answer);
  // A pending sale neither lowers the stock nor appears in the list of invoices.
  expect([await stockOf('1001'), await found()]).toEqual([120, before]);

  const reference = charged.transactionReferenceId;
  // The charge is reported twice, but the sale must be completed once: stock falls from 120 to 119
  // and one invoice is added. The sale that was never charged stays out of the report too.
  for (let times = 0; times < 2; times++) await cashier.ask('POST', '/api/dev/charge', { reference });
  expect((await sell(charged)).body).toMatchObject({ status: 'Completed' });
  expect([await stockOf('1001'), await found()]).toEqual([119, before + 1]);
  const report = await cashier.ask('PUT', '/api/pos/registers/6/close', { closingLogs: [] });
  expect(report).toMatchObject({ numberOfTransactions: 1, totalSales: { amount: 30 } });
});

it('a sale lowers the stock of all its products, and the merchant is notified when a product runs out', async () => {
  const phones = { childrens: [{ sku: '5002', serials: ['PH-1001', 'PH-1002'] }] };
  // Extras count for each piece sold: 2 × (25 + 2.5) = 55. Together with 27, 40, 4500, 16, 50 and
  // 40 this gives the total of 4728.
  const cola = { extras: [{ id: 3, price: 2.5, quantity: 1 }], quantity: 2 };
  const lines = [
    { sku: '4006', price: 13.5, quantity: 2 },
    { sku: '7003', price: 40 },
    { sku: '6001', price: 25, ...cola },
    { sku: '5002', price: 4500, ...phones },
    {
      sku: '5101',
      price: 4,
      quantity: 4,
      batches: [
        { trackNo: 'Y-1', quantity: 3 },
        { trackNo: 'Y-2', quantity: 1 },
      ],
    },
    { sku: '8001', price: 50, ecards: ['8001-7919'] },
    { sku: '2003', price: 40 },
  ];
  const answer = await sell(sale(lines, 4728));
  expect(answer).toMatchObject({ status: 200, body: { totalTaxInclusive: 4728 } });
  const skus = ['4001', '6401', '5001', '5101', '8001', '2003'];
  // The first number is the stock of cola: 25 cans, minus 12 sold in packs, 6 in the party set and 2 as extras.
  expect(await Promise.all(skus.map(stockOf))).toEqual([5, 39, 4, 6, 2, 0]);
  // A notification is added when the stock falls from above 0 to 0 or less. Of the products
  // checked above, only 2003 ends at 0.
  expect(await notices()).toContainEqual({ name: 'Lamp', stockLocationName: 'Riyadh Main' });
});

describe('invalid sales with the older API', () => {
  // Each case gives a name, the expected status and message, the fields to change and, if needed,
  // another register. In the case of the set, each line alone would fit the 25 cans, but 4 sets
  // with 6 cans each plus 2 single cans need 26. In the case of the discount, 70% off 20 leaves 6.
  it.each<[string, number, string, object, number?]>([
    ['a sale on a closed register', 400, 'register is not opened', sale([{ sku: '12', price: 0.5 }], 0.5), 3],
    [
      'a sale with an unknown taxation',
      400,
      'taxation is not valid. valid values: Exclusive,Inclusive',
      { taxation: 'inclusive' },
    ],
    ['a sale to an unknown customer', 400, 'customer not found', { customerId: 9999 }],
    ['a sale by a user of another merchant', 400, 'invalid userId.', { userId: 9 }],
    ['a sale without products', 400, 'products can not be empty.', { products: [] }],
    [
      'a sale of an unknown product',
      400,
      'product with sku: 404 is not found',
      sale([{ sku: '404', price: 1 }], 1),
    ],
    [
      'a price below the cost of the product',
      422,
      "You can’t sell 'Clearance mug'. it has cost > price in the location.",
      sale([{ sku: '2007', price: 10 }], 10),
    ],
    [
      'a discount that lowers the price below the cost of the product',
      422,
      "You can’t sell 'Mug'. it has cost > price in the location.",
      sale([{ sku: '2014', price: 20 }], 6, { generalDiscountAmount: 70 }),
    ],
    [
      'a set if there aren’t enough of the products inside',
      409,
      "product 'Cola' with sku: '4001' doesn't have enough quantity.",
      sale(
        [
          { sku: '7003', price: 40, quantity: 4 },
          { sku: '4001', price: 2.5, quantity: 2 },
        ],
        165,
      ),
    ],
    ['an unpaid sale without a customer', 400, 'you require to pay the invoice total.', { payments: [] }],
    [
      'a pack with too few serial numbers',
      400,
      "entered serials don't match the number of sold products.",
      sale([{ sku: '5002', price: 4500, childrens: [{ sku: '5002', serials: ['PH-1001'] }] }], 4500),
    ],
    [
      'unknown batches',
      400,
      "batch numbers [Y-9] are not found for product '5101'.",
      sale([{ sku: '5101', price: 4, batches: [{ trackNo: 'Y-9', quantity: 1 }] }], 4),
    ],
    [
      'extras that the product does not offer',
      400,
      "extra with id '99 doesn't belong to product 'Goods'.",
      sale([{ sku: '6001', price: 25, extras: [{ id: 99, price: 1, quantity: 1 }] }], 26),
    ],
  ])('refuses an invalid sale and stores nothing: %s', async (_, status, message, body, register) => {
    const before = await lastNumber();
    // Starts from a valid sale, so that the changed fields are the sole reason for the refusal.
    const whole = { ...sale([{ sku: '12', price: 0.5 }], 0.5), ...body };
    expect(await sell(whole, register)).toEqual({ status, body: { message } });
    expect(await lastNumber()).toBe(before);
  });
});

it("stores the unpaid part of a sale as the customer's debt", async () => {
  // The customer is required here: 34.5 − 20 = 14.5 stays unpaid, and without a customer there is
  // nobody to owe it.
  const body = sale([{ sku: '1001', price: 34.5 }], 20, { customerId: 4 });
  expect((await sell(body)).body).toMatchObject({
    customerId: 4,
    PayableInvoice: {
      paymentMethod: 'Cash, PostPay',
      paymentStatus: 'PartiallyPaidDebtor',
      debitAmount: 14.5,
      payableInvoices: [{ Payment: { paidAmount: 20, debitAmount: 14.5 } }],
    },
  });
  const report = await cashier.ask('PUT', '/api/pos/registers/6/close', { closingLogs: [] });
  expect(report.postPayments).toBe(14.5);
});

it('stores an offline sale under its printed invoice number, even if a sold product has since been deleted', async () => {
  // Passes 0 to `sale` and sets the payments itself, because an offline payment also carries the
  // numbers printed on the receipt.
  const offline = (number: number, products: object[], paid: number, more: object = {}) => ({
    ...sale(products, 0),
    payments: [
      {
        PaymentMethod: cash,
        amount: paid,
        paymentNumber: 9041,
        displayPaymentNumber: 'PayS20240305-1-6-9041',
      },
    ],
    displayInvoiceNumber: `S620240305-1-6-${number}`,
    completeDate: '2024-03-05T09:00:00.000Z',
    settings: { printLayout: 'A4' },
    ...more,
  });
  // Must have all the amounts and lists that `isPrintedRow` checks, or the back end rejects the
  // line. The amounts split the price of 20 into 17.39130435 net and 2.60869565 tax.
  const printedRow = {
    sku: '2014',
    name: 'Mug',
    quantity: 1,
    sno: 0,
    productVariantId: 1,
    type: 'child',
    taxJson: 'null',
    originalPriceEx: 17.39130435,
    totalExclusive: 17.39130435,
    totalInclusive: 20,
    taxAmount: 2.60869565,
    VariantToInvoiceExtras: [],
    VariantToInvoiceTracks: [],
    VariantToInvoicePacks: [],
    VariantToInvoiceEcards: [],
    CompositeVariantToInvoiceParts: [],
  };
  // The product can't be priced once it is deleted, so the back end falls back on these lines. It
  // does so only if there are as many valid lines as products.
  const gone = offline(9016, [{ sku: '2014', price: 20 }], 20, { variantToInvoices: [printedRow] });
  const soldOut = offline(9015, [{ sku: '2002', price: 40 }], 40);
  await cashier.ask('POST', '/api/dev/product', { sku: '2014', deleted: true });
  // An online sale on a closed register is refused, but an offline sale must still be stored.
  await cashier.ask('PUT', '/api/pos/registers/6/close', { closingLogs: [] });

  const log = vi.spyOn(console, 'error').mockReturnValue();
  const unreadable = offline(9017, [{ sku: '12', price: 'free' }], 1);
  // One unreadable sale must not stop the others. The repeated `soldOut` is also reported as
  // stored, but lowers the stock only once, to -1.
  expect(await upload(soldOut, unreadable, gone, soldOut)).toEqual([true, false, true, true]);
  expect(log).toHaveBeenCalledOnce();
  log.mockRestore();

  expect(await stockOf('2002')).toBe(-1);
  // The stored sale is found before any checks, so the closed register and the deleted product
  // don't matter here.
  expect((await sell(gone)).body).toMatchObject({
    displayInvoiceNumber: 'S620240305-1-6-9016',
    totalTaxInclusive: 20,
    completeDate: '2024-03-05T09:00:00.000Z',
    settings: '{"printLayout":"A4"}',
    payments: [{ displayPaymentNumber: 'PayS20240305-1-6-9041' }],
  });
  // The counter keeps the highest stored number, 9016, although 9015 was uploaded again after it.
  // The refused 9017 doesn't count.
  expect(await lastNumber()).toBe(9016);
  expect((await cashier.send('GET', '/api/payments/last-number')).body).toBe(9041);
});

/** Returns the data of all "Out of Stock" notifications. */
async function notices(): Promise<unknown[]> {
  // The merchant's record holds a token, which is exchanged for the session that the document
  // query needs.
  const record = await cashier.ask('GET', '/api/merchants?email=cashier@example.com');
  const token = record['custom:firebase_token'];
  const { session } = await cashier.ask('POST', '/cloud/documents/session', { token });
  const answer = await fetch(`${cashier.backEnd.address}/cloud/documents/notifications/query`, {
    method: 'POST',
    headers: { 'X-Document-Session': String(session) },
    body: JSON.stringify({ where: [{ field: 't', op: '==', value: 'Out of Stock' }] }),
  });
  const documents = (await answer.json()) as { data: { m: { d: Fields } } }[];
  return documents.map(({ data }) => data.m.d);
}
