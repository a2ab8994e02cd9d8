/*
 * Runs the upload service on a test device and checks which offline sales stay in the queue and
 * how many requests were sent. Each test fills a table, tells the back end through a switch how to
 * misbehave, and then calls `upload`. The helpers `left` and `uploads` only look at the queue and
 * the requests of the older API, so the last test reads the back end's log instead.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { expectInConsole } from '../../core/console.testing';
import type { LocalDatabase } from '../database/local-database';
import { TestDevice } from '../device.testing';
import { OfflineUploadService } from './offline-upload-service';

let device: TestDevice;
let database: LocalDatabase;

beforeEach(async () => {
  device = await TestDevice.open();
  database = await device.signIn('cashier@example.com');
});
afterEach(async () => {
  vi.restoreAllMocks();
  await device.close();
});

const cash = { id: 1, name: 'Cash', type: 'Cash' };

/**
 * Creates an offline sale of one mug for 20 SAR, in the format of the back end's older API. The invoice number ends
 * with `count`.
 */
function olderSale(count: number): object {
  return {
    ...{ registerId: 6, shiftId: 6, userId: 3, taxation: 'Inclusive', completeDate: '2026-12-31T10:00:00Z' },
    displayInvoiceNumber: `S620261231-1-6-${String(count).padStart(3, '0')}`,
    transactionReferenceId: `sale-${count}`,
    products: [{ sku: '2014', name: 'Mug', quantity: 1, price: 20 }],
    payments: [
      { PaymentMethod: cash, amount: 20, paymentNumber: count, displayPaymentNumber: `PayS-${count}` },
    ],
  };
}

async function upload(): Promise<void> {
  // Drops the requests of the sign-in and of earlier uploads, so that `uploads` counts this run
  // only. `start` may return before the upload has ended, which is why the end is recognised by
  // the browser holding no locks.
  device.requests.length = 0;
  await TestBed.inject(OfflineUploadService).start();
  await device.until(async () => expect(await navigator.locks.query()).toEqual({ held: [], pending: [] }));
}

/**
 * Reads the count back from the end of the key: `S620261231-1-6-020` gives 20. Padding to three
 * digits keeps the text order of the keys equal to their numeric order.
 */
const left = async () =>
  (await database.sell.toCollection().primaryKeys()).map((key) => Number(key.slice(-3)));
const uploads = () => device.requests.filter((path) => path === '/api/pos-service/invoices').length;

it('after a partly refused upload, the app sends the refused offline sales again, but not the accepted ones', async () => {
  expectInConsole('The back end has refused these offline sales.');
  await database.sell.bulkAdd(Array.from({ length: 45 }, (_, count) => olderSale(count + 1)));
  await device.callDevSwitch('refuse-uploads', { every: 20 });
  await upload();
  // Three requests for 45 sales mean batches of 15 to 22. Sales 20 and 40 are refused but not sent
  // again in the same run, because `sendQueue` tries each key once.
  expect([uploads(), await left()]).toEqual([3, [20, 40]]);

  await device.callDevSwitch('refuse-uploads', { every: 0 });
  await upload();
  // The two sales that are left fit into one request.
  expect([uploads(), await left()]).toEqual([1, []]);
});

it('if uploading several offline sales in one request fails, uploads them one by one', async () => {
  expectInConsole('Error while syncing offline invoices:');
  await database.sell.bulkAdd([1, 2, 3].map(olderSale));
  // Status 500 counts as a possible problem with a single sale, so `sendQueue` splits the batch. A
  // status outside its list would leave all three sales in the queue after one request.
  await device.callDevSwitch('fail', { next: 2, status: 500 });
  await upload();
  // The back end refuses the request with all three sales, so the app sends three more requests, one for each sale. The
  // back end also refuses the first of these, so sale 1 is still on the device.
  expect([uploads(), await left()]).toEqual([4, [1]]);
});

it('uploads offline sales only after the back end has been told which invoice numbers they use', async () => {
  expectInConsole(
    'The invoice numbers of shift 9 could not be sent.',
    'The back end has refused these offline sales.',
    'A background sync failed. The app will run it again.',
  );
  // Sales `a` and `c` belong to shift 9 and `b` to shift 10, so the numbers are announced in two
  // requests, shift 9 first.
  const sale = (id: string, shiftId: number) => ({
    ...{ cart: { id }, shiftId, offlineData: { invoiceNumber: `S20261231-5E812A-${shiftId}` } },
  });
  await database.sales.bulkAdd([sale('a', 9), sale('b', 10), sale('c', 9)]);
  await device.callDevSwitch('refuse-uploads', { every: 1 });
  let announced = 0;
  device.beforeRequest = (path) => {
    // The counter only rises for announcements. The first one fails, which holds back both sales
    // of shift 9, and the second one goes through.
    if (path.endsWith('/numbers/sync') && ++announced === 1) throw new Error('No answer.');
  };
  await upload();
  const answer = await fetch(`${device.address}/api/dev/log?path=/api/vostane/invoices/sync`);
  const [request, ...others] = (await answer.json()) as { body: string | object }[];
  expect(others).toEqual([]);
  // The lookahead rules out another invoice number after that of shift 10, and the next check
  // rules out shift 9 anywhere. `JSON.stringify` lets the pattern work whether the body was logged
  // as text or as an object.
  expect(JSON.stringify(request?.body)).toMatch(/S20261231-5E812A-10(?!.*S20261231)/);
  expect(JSON.stringify(request?.body)).not.toContain('5E812A-9');
});
