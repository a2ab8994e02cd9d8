import { HttpClient } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { PaymentMethodType } from '../core/app-constants';
import { LocalKey, SecureKey } from '../core/storage-keys';
import { SecureStorageService } from '../core/secure-storage-service';
import type { LocalDatabase } from '../offline/database/local-database';
import { TestDevice } from '../offline/test-device';
import { PaymentDevice } from '../platform/payment-device';
import { SoftPos } from '../platform/soft-pos';
import { RegisterService } from '../registers/register-service';
import type { RegisterReport } from '../registers/register-types';
import { SaleCartService } from '../sale/cart/sale-cart-service';
import { mapProductToCartItem } from '../sale/cart/to-sell-item';
import { SellService } from '../sale/sell-service';
import { DashboardService } from '../offline/catalogue/dashboard-service';
import type { ProductVariant } from '../offline/catalogue/variant-types';
import type { Terminal } from './record/payment-record';
import { buildSaleRequest } from './request/build-sale-request';
import { SaleFactsService } from './request/sale-facts-service';
import { SalePaymentService } from './sale-payment-service';

const EXPRESS = 6;
const sellPath = `/api/pos/registers/${EXPRESS}/sell`;
const methods = {
  surepay: { id: 2, name: 'Mada', type: PaymentMethodType.CARD },
  softpos: { id: 5, name: 'Velmo Pay', type: PaymentMethodType.SOFTPOS },
  none: { id: 1, name: 'Cash', type: PaymentMethodType.CASH },
};

let device: TestDevice;
let database: LocalDatabase;
/** What the card terminals were asked for, in halalas; each answer is taken from `answers`. */
let charged: number[];
let answers: (boolean | 'never')[];

beforeEach(async () => {
  device = await TestDevice.open();
  [charged, answers] = [[], []];
  connectTerminals();
  database = await device.signIn('cashier@example.com');
  const user = await firstValueFrom(
    TestBed.inject(HttpClient).get('/api/merchants', { params: { email: 'cashier@example.com' } }),
  );
  await TestBed.inject(SecureStorageService).setItem(SecureKey.user, JSON.stringify(user));
  localStorage.setItem(LocalKey.registerId, String(EXPRESS));
  localStorage.setItem(LocalKey.locationId, '1');
  localStorage.setItem(LocalKey.connectedTerminal, '{"tid":"10000001"}');
  await openTill();
});
afterEach(() => device.close());

/** They answer as told. */
function connectTerminals(): void {
  const answerCard = (halalas: number) => {
    charged.push(halalas);
    const answer = answers.shift() ?? true;
    return answer === 'never' ? new Promise<never>(() => undefined) : Promise.resolve(answer);
  };
  TestBed.overrideProvider(SoftPos, {
    useValue: {
      initNearpay: () => Promise.resolve({ status: true }),
      purchase: async ({ amount }: { amount: number }) => ({
        paymentStatus: (await answerCard(amount)) ? 1 : 0,
        error_type: 'PurchaseDeclined',
      }),
    },
  });
  TestBed.overrideProvider(PaymentDevice, {
    useValue: {
      submitTransaction: async ({ amount }: { amount: string }) => ({
        status: true,
        result: JSON.stringify({ TX_RSLT: (await answerCard(Number(amount) * 100)) ? '0' : '1' }),
      }),
    },
  });
}

/** What a sell screen does when it opens. */
async function openTill(): Promise<void> {
  const sell = TestBed.inject(SellService);
  await Promise.all([sell.setUserPriceConfig(false), sell.setTaxData(false), sell.setPosSettings()]);
  await TestBed.inject(SalePaymentService).recover();
}

async function restart(): Promise<void> {
  device.restart();
  connectTerminals();
  await openTill();
}

async function add(sku: string): Promise<void> {
  const found = await firstValueFrom(TestBed.inject(RegisterService).getVariantByScannerCode(sku, 1));
  const variant = found as ProductVariant;
  const product = await firstValueFrom(TestBed.inject(DashboardService).getProductById(variant.productId));
  const item = mapProductToCartItem(product, variant, { stockLocationId: 1 });
  expect(await TestBed.inject(SaleCartService).add(item)).toBe(true);
}

/** Taps on Pay for the cart as it is; settles when the cashier can go on. */
async function pay(terminal?: Terminal): Promise<void> {
  const sale = await TestBed.inject(SaleCartService).snapshot();
  const payments = [{ PaymentMethod: methods[terminal ?? 'none'], amount: sale.totals.total }];
  const till = await TestBed.inject(SaleFactsService).get();
  const details = { customer: null, dateOfSupply: null, payments, change: 0 };
  const share = terminal ? Math.round(sale.totals.total * 100) : 0;
  await service().pay(buildSaleRequest(sale, { ...till, ...details }), { terminal, share });
}

const service = () => TestBed.inject(SalePaymentService);
const cart = () => TestBed.inject(SaleCartService);
const records = async () =>
  (await database.config.where('key').startsWith('payment/').toArray()).map(({ value }) => value as object);
const payment = () => [...service().open().values()][0];
const matter = () => [...service().matters().values()][0];

/** How often the shift was paid, and what, by method. */
async function books(): Promise<Record<string, number>> {
  const report = await firstValueFrom(
    TestBed.inject(HttpClient).put<RegisterReport>(`/api/pos/registers/${EXPRESS}/close`, {
      closingLogs: [],
    }),
  );
  const taken = (report.paymentMethods ?? [])
    .map(({ name, expected }) => [name, Number(expected) - (name === 'Cash' ? 500 : 0)] as const)
    .filter(([, amount]) => amount !== 0);
  return { sales: Number(report.numberOfTransactions), ...Object.fromEntries(taken) };
}

it.each([undefined, 'surepay', 'softpos'] as const)(
  'a sale on %s is paid, stored and gone',
  async (terminal) => {
    await add('1001');
    await pay(terminal);
    expect(charged).toEqual(terminal ? [3450] : []);
    expect([cart().isEmpty(), localStorage.getItem(LocalKey.cartData), await records()]).toEqual([
      true,
      null,
      [],
    ]);
    expect(JSON.parse(localStorage.getItem(LocalKey.nearPayInvoices) ?? '[]')).toHaveLength(
      terminal === 'softpos' ? 1 : 0,
    );
    expect(await books()).toEqual({ sales: 1, [methods[terminal ?? 'none'].name]: 34.5 });
  },
);

it('a sale whose answer is lost locks its cart, and is sent again until it is stored', async () => {
  await add('1001');
  // The browser itself tries again on each of its connections.
  await device.dev('lose-sale-answers', { next: 99 });
  await pay('surepay');
  await device.dev('lose-sale-answers', { next: 0 });
  expect(payment()).toMatchObject({ activity: 'waiting', record: { state: 'sent' } });
  expect([cart().isLocked(), cart().clear()]).toEqual([true, false]);

  await device.until(() => expect(cart().isEmpty()).toBe(true));
  expect([charged, await records()]).toEqual([[3450], []]);
  expect(await books()).toEqual({ sales: 1, Mada: 34.5 });
});

it.each(['while it was sent', 'while the terminal was busy'])(
  'a till that was closed %s goes on where it was',
  async (moment) => {
    await add('1001');
    if (moment === 'while it was sent') {
      let isSent = false;
      device.beforeRequest = (path) => {
        if (path !== sellPath) return undefined;
        isSent = true;
        return new Promise(() => undefined);
      };
      void pay('surepay');
      await device.until(() => expect(isSent).toBe(true));
      device.beforeRequest = () => undefined;
    } else {
      answers = ['never'];
      void pay('surepay');
      await device.until(() => expect(charged).toHaveLength(1));
    }
    await restart();
    if (moment === 'while the terminal was busy') {
      expect(cart().isLocked()).toBe(true);
      expect(matter()).toEqual({ type: 'asked', amount: 3450 });
      await service().answer(cart().saleId(), true);
    }
    await device.until(() => expect(cart().isEmpty()).toBe(true));
    expect(charged).toEqual([3450]);
    expect(await books()).toEqual({ sales: 1, Mada: 34.5 });
  },
);

it('an approved charge stays paid when the sale is refused, until it is sold or given back', async () => {
  await add('1001');
  await device.dev('product', { sku: '1001', quantity: 0 });
  await pay('surepay');
  expect(payment()?.record).toMatchObject({
    state: 'refused',
    message: expect.stringContaining('enough') as string,
  });
  expect(cart().isLocked()).toBe(false);

  await device.dev('product', { sku: '1001', quantity: 5 });
  await add('2014');
  await pay('surepay');
  expect(charged).toEqual([3450, 2000]);
  expect(cart().isEmpty()).toBe(true);

  await add('1001');
  await device.dev('product', { sku: '1001', quantity: 0 });
  await pay('surepay');
  cart().clear();
  expect(matter()).toEqual({ type: 'giveBack', amount: 3450 });
  await restart();
  const [[id = '', open] = []] = service().matters();
  expect(open).toEqual({ type: 'giveBack', amount: 3450 });
  await service().confirmGivenBack(id);
  expect([service().open().size, await records()]).toEqual([0, []]);
  expect(await books()).toEqual({ sales: 1, Mada: 54.5 });
});

it('a stored sale keeps its cashier until the phone has taken the money, or they give it up', async () => {
  await add('1001');
  answers = ['never', false];
  void pay('softpos');
  await device.until(() => expect(charged).toHaveLength(1));
  expect(cart().isEmpty()).toBe(true);
  await restart();
  const [[id = '', open] = []] = service().matters();
  expect(open?.type).toBe('asked');
  await service().answer(id, false);
  expect(matter()).toEqual({ type: 'notPaid', amount: 3450 });

  for (const left of [3450, undefined]) {
    const record = payment()?.record;
    if (record) await service().chargeAgain(record);
    expect(matter()?.amount).toBe(left);
  }
  expect(charged).toEqual([3450, 3450, 3450]);

  await add('1001');
  answers = [false];
  await pay('softpos');
  await service().close(payment()?.record.id ?? '');
  expect([service().open().size, await records()]).toEqual([0, []]);
  expect((await books()).sales).toBe(2);
});

it('the next customer pays while the sale of the one before waits for the network', async () => {
  await add('1001');
  device.beforeRequest = (path) => {
    if (path === sellPath) throw new Error('The network is gone.');
  };
  await pay('softpos');
  expect([payment()?.activity, charged]).toEqual(['waiting', []]);
  await service().goOnToNextCustomer(cart().saleId());
  expect([charged, cart().isEmpty(), cart().isLocked()]).toEqual([[3450], true, false]);

  await add('2014');
  device.beforeRequest = () => undefined;
  await pay();
  await device.until(() => expect(service().open().size).toBe(0));
  expect(await books()).toEqual({ sales: 2, Cash: 20, 'Velmo Pay': 34.5 });
});

it('charges nothing twice at a double tap, and nothing at all that can’t be written down', async () => {
  await add('1001');
  const full = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
    throw new DOMException('The disk is full.', 'QuotaExceededError');
  });
  await expect(pay('surepay')).rejects.toThrow('full');
  full.mockRestore();
  expect(charged).toEqual([]);

  await Promise.allSettled([pay('surepay'), pay('surepay')]);
  expect(charged).toEqual([3450]);
  expect((await books()).sales).toBe(1);
});
