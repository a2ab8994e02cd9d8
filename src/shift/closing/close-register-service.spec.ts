/*
 * Tests how a register is closed when answers get lost, requests fail, or another tab or device
 * acts in between. Each test runs against its own `TestTill`. Its hooks decide where a request
 * breaks: throwing in `beforeRequest` stands for a request that was never sent, throwing in
 * `beforeAnswer` for one that was carried out but whose answer got lost. The tests then check the
 * recorded requests, the messages to the cashier and the stored data. A hook stays in place until
 * it is replaced, so tests reset it before the steps that should succeed.
 */
import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { firstValueFrom } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { PaymentMethodType } from '../../core/app-constants';
import { expectInConsole } from '../../core/console.testing';
import { AlertService } from '../../core/messages/alert-service';
import { MessageService } from '../../core/messages/message-service';
import { LocalKey } from '../../core/storage/storage-keys';
import { DebitPaymentService } from '../../invoices/debit/debit-payment-service';
import { buildDebitRequest } from '../../invoices/debit/debit-request';
import { InvoiceHttpService } from '../../invoices/invoice-http-service';
import { fromOlderRow } from '../../invoices/listed-invoice';
import { MerchantLeftError } from '../../offline/merchant-run';
import { older, TestTill } from '../../payment/till.testing';
import { Simulator } from '../../platform/simulator';
import { RegisterService } from '../../registers/register-service';
import type { Register, RegisterClosingLog } from '../../registers/register-types';
import { InactiveTabService } from '../../registers/selling-session/inactive-tab-service';
import { SaleCartService } from '../../sale/cart/sale-cart-service';
import { RegisterEntryService } from '../register-entry-service';
import { CLOSING } from '../shift-change';
import { CloseRegisterService } from './close-register-service';

let till: TestTill;
const navigateRoot = vi.spyOn(NavController.prototype, 'navigateRoot');
const normal = vi.spyOn(MessageService.prototype, 'normal');
const warning = vi.spyOn(MessageService.prototype, 'warning');

beforeEach(async () => {
  // The spies are created once for the whole file. Without this, calls from an earlier test would
  // still count in `lastCall` and in the checks on the number of calls.
  vi.clearAllMocks();
  navigateRoot.mockResolvedValue(true);
  normal.mockResolvedValue();
  warning.mockResolvedValue();
  till = await TestTill.open();
});
afterEach(() => till.close());

const isClose = (path: string) => path.endsWith('/close');
const isPrinted = () => TestBed.inject(Simulator).calls.some(({ name }) => name === 'printScreen.open');

/**
 * Loads the register as the back end sees it now and closes it. `shown` overrides single fields,
 * to imitate a page that still shows outdated data.
 */
async function close(
  shown: Partial<Register> = {},
  closingLogs: readonly RegisterClosingLog[] = [],
): Promise<void> {
  const register = await firstValueFrom(TestBed.inject(RegisterService).getRegister(older.registerId));
  await TestBed.inject(CloseRegisterService).close({ ...register, ...shown }, { userId: 3, closingLogs });
}

it.each([
  { lost: 1, message: [normal, 'Express Closed Successfully'] as const },
  {
    lost: 2,
    message: [warning, 'Express Closed Successfully. The register report could not be loaded'] as const,
  },
])('closes the register even if the response gets lost ($lost of 2 attempts)', async ({ lost, message }) => {
  await till.add('1001');
  let answers = 0;
  till.device.beforeAnswer = (path) => {
    // Only answers to closing requests are counted, because `isClose` is checked first. With
    // `lost` = 1, the first answer is dropped (1 <= 1) and the second arrives (2 > 1). With `lost`
    // = 2, both are dropped.
    if (isClose(path) && ++answers <= lost) throw new Error('Lost.');
  };
  await close();
  const [tell, text] = message;
  expect(tell.mock.lastCall?.[0]).toBe(text);
  // Both cases expect two requests: one retry after the first lost answer, but no third attempt.
  expect(till.device.requests.filter(isClose)).toHaveLength(2);
  expect(localStorage.getItem(LocalKey.registerId)).toBeNull();
  expect(TestBed.inject(SaleCartService).isEmpty()).toBe(true);
  expect(navigateRoot).toHaveBeenCalledExactlyOnceWith('/select-location-register', { replaceUrl: true });
  // The report is printed only if the second answer has arrived. Without it, the register still
  // counts as closed, but there is nothing to print.
  await till.device.until(() => expect(isPrinted()).toBe(lost === 1));
});

const isDebit = (path: string) => path.includes('receive-debit');

/**
 * Tries to receive 5 SAR in cash from a customer who owes money for an earlier sale. The request fails, so the payment
 * stays unfinished.
 */
async function receiveDebit(): Promise<DebitPaymentService> {
  const { result } = await firstValueFrom(
    TestBed.inject(InvoiceHttpService).getQueryInvoicesList({ sellType: 'SELL', limit: 200 }),
  );
  // A debt above 20 is more than the payment of 5, so the payment covers only a part of it.
  const debtor = result.map(fromOlderRow).find(({ debt }) => debt > 20);
  const sale = await firstValueFrom(TestBed.inject(InvoiceHttpService).getPosInvoiceById(debtor?.id ?? 0));
  const register = await firstValueFrom(TestBed.inject(RegisterService).getRegister(older.registerId));
  const method = { id: 1, name: 'Cash', type: PaymentMethodType.CASH };
  const request = buildDebitRequest(sale, { amount: 5, method, register }, crypto.randomUUID());
  till.device.beforeRequest = (path) => (isDebit(path) ? Promise.reject(new Error('Not sent.')) : undefined);
  const debts = TestBed.inject(DebitPaymentService);
  await debts.pay(String(sale.id), request, { share: 0 });
  // Makes sure that a payment is really waiting. Otherwise a later check for 0 open payments would
  // prove nothing.
  expect(debts.open().size).toBe(1);
  till.device.beforeRequest = () => undefined;
  return debts;
}

it('before the register closes, all payments that customers made on their debts are sent to the back end', async () => {
  const debts = await receiveDebit();
  await close();
  expect(debts.open().size).toBe(0);
  // Comparing the last debit request with the first closing request covers all attempts: no
  // payment may be sent once closing has begun.
  expect(till.device.requests.findLastIndex(isDebit)).toBeLessThan(till.device.requests.findIndex(isClose));
});

it('tells the cashier if the back end refuses a payment on a customer’s debt because the register is closed', async () => {
  const ask = vi.spyOn(AlertService.prototype, 'ask').mockResolvedValue(undefined);
  const debts = await receiveDebit();
  // Closes the register without `CloseRegisterService`, which would send the waiting payment
  // first. The payment therefore reaches a register that is already closed.
  await till.closeRegister();
  await debts.sendNow();
  await till.device.until(() => expect(ask).toHaveBeenCalled());
  expect(ask.mock.lastCall?.[0]).toMatchObject({
    subHeader: 'register is not opened',
    message: expect.stringMatching(/^The payment for invoice/) as unknown,
  });
});

it('if a register should contain cash but no amount was entered, asks for confirmation before closing it', async () => {
  const ask = vi.spyOn(AlertService.prototype, 'ask').mockResolvedValue('cancel');
  const registers = TestBed.inject(RegisterService);
  const closer = TestBed.inject(CloseRegisterService);
  const register = await firstValueFrom(registers.getRegister(older.registerId));
  const PaymentMethod = { id: 1, name: 'Cash', type: PaymentMethodType.CASH };
  const counted = (amount: number | null) => [
    { PaymentMethod, paymentMethodName: 'Cash', paymentMethodId: 1, amount },
  ];
  // An amount of 0 and an empty field (`null`) both lead to the question. The cashier's answer
  // decides the result: "cancel" gives `false`, "close" gives `true`.
  expect(await closer.confirmClosing(register, counted(0))).toBe(false);
  ask.mockResolvedValue('close');
  expect(await closer.confirmClosing(register, counted(null))).toBe(true);
  expect(ask).toHaveBeenCalledTimes(2);

  expect(await closer.confirmClosing(register, counted(20))).toBe(true);
  // The shift has to end here so that the register can be opened again with an amount of 0. Such a
  // register should contain no cash, so a count of 0 raises no question and the number of
  // questions stays at 2.
  await close();
  const empty = await firstValueFrom(registers.openRegister(register.id, { userId: 3, amount: 0 }));
  expect(await closer.confirmClosing(empty, counted(0))).toBe(true);
  expect(ask).toHaveBeenCalledTimes(2);
});

it('keeps the device connected to the register if closing the register has failed', async () => {
  till.device.beforeRequest = (path) => (isClose(path) ? Promise.reject(new Error('Not sent.')) : undefined);
  await expect(close()).rejects.toThrow('Not sent.');
  expect(localStorage.getItem(LocalKey.registerId)).toBe(String(older.registerId));
  expect(navigateRoot).not.toHaveBeenCalled();
});

it.each(['tab', 'device'])(
  'if another %s has closed the register, doesn’t print the shift report again, but says that the register is closed',
  async (other) => {
    // This tab is already open when the other one closes the register.
    TestBed.inject(InactiveTabService);
    await till.closeRegister();
    // Tabs share `localStorage`, so a closing in another tab also removes the register's ID here.
    // A closing on another device leaves the ID in place.
    if (other === 'tab') localStorage.removeItem(LocalKey.registerId);
    await close();
    expect(normal).not.toHaveBeenCalled();
    await till.device.until(() => expect(warning.mock.lastCall?.[0]).toBe('Your register has been closed'));
  },
);

it('if closing the register has failed and another device closes it later, doesn’t print the shift report again', async () => {
  till.device.beforeRequest = (path) => (isClose(path) ? Promise.reject(new Error('Not sent.')) : undefined);
  await expect(close()).rejects.toThrow('Not sent.');
  till.device.beforeRequest = () => undefined;
  await till.closeRegister();
  const closed = await firstValueFrom(TestBed.inject(RegisterService).getRegister(older.registerId));
  await TestBed.inject(CloseRegisterService).printMissedReport(closed);
  expect(normal).not.toHaveBeenCalled();
});

/**
 * Loads the register's current state first, because the tests change it on the back end between
 * two calls.
 */
async function printMissedReport(): Promise<void> {
  const register = await firstValueFrom(TestBed.inject(RegisterService).getRegister(older.registerId));
  await TestBed.inject(CloseRegisterService).printMissedReport(register);
}

// In each case, the closing request never reaches the back end, so the shift is ended by someone
// else. Any report printed afterwards would belong to that other closing.
it.each([
  {
    name: 'the shift goes on, and another device closes the register',
    // The first call sees the register still open after the failed closing. The closing that
    // follows must no longer be taken for this device's own.
    happen: async () => {
      await printMissedReport();
      await till.closeRegister();
    },
  },
  {
    name: 'another device closes the register with another amount',
    counted: 20,
    happen: () => till.closeRegister(),
  },
  {
    name: 'the next shift begins and ends',
    happen: async () => {
      await till.closeRegister();
      const registers = TestBed.inject(RegisterService);
      await firstValueFrom(registers.openRegister(older.registerId, { userId: 3, amount: 500 }));
      await till.closeRegister();
    },
  },
])(
  'doesn’t print the report of another device if the answer to a closing is lost and then $name',
  async ({ counted = 0, happen }) => {
    let isOffline = false;
    till.device.beforeRequest = (path) => {
      // From the first closing request on, all requests fail, including any retry. Loading the
      // register before that still works.
      isOffline ||= isClose(path);
      if (isOffline) throw new Error('Not sent.');
    };
    const PaymentMethod = { id: 1, name: 'Cash', type: PaymentMethodType.CASH };
    const cash = { PaymentMethod, paymentMethodName: 'Cash', paymentMethodId: 1, amount: counted };
    await expect(close({}, [cash])).rejects.toThrow('Not sent.');
    till.device.beforeRequest = () => undefined;

    await happen();
    await printMissedReport();
    expect(normal).not.toHaveBeenCalled();
    // The note about the unfinished closing must be gone too, or a later shift could be mistaken
    // for the one it describes.
    expect(await till.database.config.get(CLOSING)).toBeUndefined();
  },
);

it('while the app asks for the missed report of a shift, the next shift can’t begin, because the request would end it', async () => {
  expectInConsole('The time when the shift was opened could not be loaded.');
  let isOffline = false;
  till.device.beforeAnswer = (path) => {
    // The back end has carried out the closing by now; only the answer is dropped. The register is
    // therefore closed, while the app has no report yet.
    isOffline ||= isClose(path);
    // Without the answer about the shifts, the app doesn't know when this shift was opened.
    if (isOffline || path.includes('register-logs')) throw new Error('Lost.');
  };
  await expect(close()).rejects.toThrow('Lost.');
  till.device.beforeAnswer = () => undefined;

  const registers = TestBed.inject(RegisterService);
  const closed = await firstValueFrom(registers.getRegister(older.registerId));
  let opening: Promise<unknown> | undefined;
  till.device.beforeRequest = async (path) => {
    // Asking for the missed report sends another closing request. The first one starts the
    // opening, and the check for `opening` keeps further ones from starting a second.
    if (!isClose(path) || opening) return;
    opening = TestBed.inject(RegisterEntryService).open(older.registerId, 3, 0);
    // Give the opening enough time to overtake the request for the report.
    await Promise.race([opening, new Promise((resolve) => setTimeout(resolve, 300))]);
  };
  await TestBed.inject(CloseRegisterService).printMissedReport(closed);
  await opening;
  expect(normal).toHaveBeenCalledExactlyOnceWith('Express Closed Successfully');
  expect(await firstValueFrom(registers.getRegister(older.registerId))).toMatchObject({ status: 'Opened' });
});

it('does not end a shift that began in another tab while the cashier was counting the cash, and keeps its cart', async () => {
  await till.add('1001');
  // The page shows shift 0 while the back end has another one, as if the register had been closed
  // and reopened since the page loaded.
  await close({ shiftId: 0 });
  expect(till.device.requests.filter(isClose)).toEqual([]);
  expect(warning.mock.lastCall?.[0]).toMatch(/was already closed and opened again\.$/);
  expect(TestBed.inject(SaleCartService).isEmpty()).toBe(false);
});

it('if the response to the closing request is lost, a retry doesn’t end a shift that has begun in the meantime', async () => {
  const registers = TestBed.inject(RegisterService);
  let isLost = false;
  till.device.beforeAnswer = (path) => {
    if (!isClose(path)) return;
    isLost = true;
    throw new Error('Lost.');
  };
  till.device.beforeRequest = async () => {
    if (!isLost) return;
    // The hook has to be removed before the register is opened, because opening sends a request
    // itself and would trigger the hook again.
    till.device.beforeRequest = () => undefined;
    await firstValueFrom(registers.openRegister(older.registerId, { userId: 3, amount: 0 }));
  };
  await close();
  expect(await firstValueFrom(registers.getRegister(older.registerId))).toMatchObject({ status: 'Opened' });
  // The shift was already ended by the first request, so a second one would hit the new shift.
  expect(till.device.requests.filter(isClose)).toHaveLength(1);
});

it('the closing report is stored for printing even if the user is signed out while the register closes', async () => {
  till.device.beforeAnswer = (path) => {
    // Removes the user just before the answer arrives, so the back end has closed the register but
    // the app finds nobody signed in.
    if (isClose(path)) localStorage.removeItem(LocalKey.userSchema);
  };
  await expect(close()).rejects.toThrow(MerchantLeftError);
  // Closing ends with an error, yet one entry under `paper/` must remain in the database so that
  // the report isn't lost.
  expect(await till.database.config.where('key').startsWith('paper/').count()).toBe(1);
});
