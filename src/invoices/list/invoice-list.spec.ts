import { TestBed } from '@angular/core/testing';
import { delay, of, throwError } from 'rxjs';
import { beforeEach, expect, it } from 'vitest';
import { PaymentMethodType } from '../../core/app-constants';
import { expectInConsole } from '../../core/console.testing';
import { LocalKey } from '../../core/storage/storage-keys';
import { InvoiceHttpService, type InvoiceQuery, type InvoiceRow } from '../invoice-http-service';
import { InvoiceList } from './invoice-list';

/** The invoices in the simulated back end, newest first. */
let books: InvoiceRow[];
let asked: string[];
let isDown: boolean;

const invoice = (id: number, isReturn = false): InvoiceRow => ({
  id,
  invoiceNumber: `S-${id}`,
  createdAt: '2027-01-01T10:00:00.000Z',
  total: 100,
  isReturn,
  invoicePayments: [{ paymentMethodType: PaymentMethodType.CASH, type: 'Credit', amount: 70 }],
});

function answer({ sellType, invoiceNumber, offset, limit }: InvoiceQuery) {
  const [start, count] = [Number(offset), Number(limit)];
  asked.push(`${sellType} ${invoiceNumber}@${start}`);
  if (isDown) return throwError(() => new Error('No network.'));
  const found = books.filter(
    (row) =>
      row.isReturn === (sellType === 'POSReturn') && `${row.invoiceNumber}`.includes(invoiceNumber ?? ''),
  );
  const page = { data: found.slice(start, start + count), meta: { total: found.length } };
  // Answer a search faster than a request for the whole list, so that the answers arrive in the wrong order.
  return of(page).pipe(delay(invoiceNumber ? 0 : 30));
}

beforeEach(() => {
  localStorage.clear();
  localStorage.setItem(LocalKey.posReborn, 'true');
  asked = [];
  isDown = false;
  books = Array.from({ length: 20 }, (_, index) => invoice(20 - index));
  TestBed.configureTestingModule({
    providers: [
      InvoiceList,
      { provide: InvoiceHttpService, useValue: { getQueryInvoicesListVostane: answer } },
    ],
  });
});

const ids = (list: InvoiceList) => list.rows().map(({ id }) => id);

it('lists each invoice only once, even if new invoices are added while the list is loading page by page', async () => {
  const list = TestBed.inject(InvoiceList);
  await list.show();
  // The first page is loaded. Now add more new invoices than fit on one page, so that the older invoices move down by
  // more than a page.
  books.unshift(...Array.from({ length: 12 }, (_, index) => invoice(32 - index)));
  while (list.hasMore()) await list.loadMore();
  expect(ids(list)).toEqual(Array.from({ length: 20 }, (_, index) => 20 - index));
  const count = asked.length;
  await list.loadMore();
  expect(asked).toHaveLength(count);
});

it('shows the invoices of the latest search, even if the answer to an earlier request arrives later', async () => {
  const list = TestBed.inject(InvoiceList);
  const whole = list.show();
  list.searched.set('S-٧');
  await Promise.all([whole, list.show()]);
  expect(ids(list)).toEqual([7]);

  list.searched.set('');
  await list.show();
  list.segment.set('returns');
  await list.show();
  expect(ids(list)).toEqual([]);
  const count = asked.length;
  list.segment.set('sales');
  await list.show();
  expect([ids(list).length, asked.length]).toEqual([10, count]);

  // A return was created after the list of returns had been loaded, so `reloadAll` has to load this list again.
  books.unshift(invoice(21, true));
  list.segment.set('returns');
  await list.reloadAll();
  expect(ids(list)).toEqual([21]);
});

it('a retry repeats the failed request for the invoice list instead of loading the next page', async () => {
  expectInConsole('The rows of a list could not be loaded.');
  const list = TestBed.inject(InvoiceList);
  await list.show();
  isDown = true;
  await list.refresh();
  expect(list.status()).toBe('failed');
  isDown = false;
  books.unshift(invoice(21));
  await list.retry();
  expect(ids(list)).toEqual([21, 20, 19, 18, 17, 16, 15, 14, 13, 12]);
});
