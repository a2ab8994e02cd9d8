import { startOfDay } from '../calendar';
import type { Catalogue } from '../catalogue/catalogue';
import { Announcements } from '../cloud/events';
import { RequestLog } from '../http/request-log';
import { ShopPrinters } from '../printers/shop-printers';
import { paymentMethods } from '../registers/demo-registers';
import type { BookContent } from '../sales/invoice-book';
import { IdentityTokens } from '../sign-in/identity-tokens';
import {
  defaultSwitches,
  type BackEnd,
  type Merchant,
  type Shift,
  type ShiftEntry,
  type State,
} from '../state';
import { sellOnFront } from './front-shift';
import { sellOneOfEachKind } from './one-of-each-kind';
import { DemoTill } from './till';
import { sellOnDay } from './usual-trade';

const hourMs = 60 * 60 * 1000;
const days = 70;

type Books = BookContent & { readonly shifts: readonly Shift[] };
const prepared = new Map<string, Books>();

/**
 * Adds demo sales from the past ten weeks to a merchant's data. `prepare` creates these sales, which takes half a
 * second. Tests often reset the demo data, so the sales are created only once a day and then copied from a cache.
 */
export function openBooks(merchant: Merchant, prepare: () => void): void {
  const { logoUrl, timezone } = merchant.company;
  // Each back end needs its own demo sales, because the sales contain picture URLs with the port of the back end.
  // `logoUrl` contains this port, so it is part of the key under which the sales are cached. Tests start several back
  // ends, each on its own port.
  const key = `${merchant.schemaName} ${logoUrl} ${startOfDay(0, timezone).toISOString()}`;
  const known = prepared.get(key);
  if (known) {
    const books = structuredClone(known);
    merchant.invoices.load(books);
    merchant.shifts.splice(0, Infinity, ...books.shifts);
    return;
  }
  prepare();
  prepared.set(key, { ...merchant.invoices.copy(), shifts: structuredClone(merchant.shifts) });
}

/**
 * Creates demo sales for the past ten weeks. They reduce the stock in `stockroom`, a separate copy of the catalogue, so
 * the shop's own stock doesn't change.
 */
export function prepareBooks(state: State, merchant: Merchant, stockroom: Catalogue): void {
  fillStock(stockroom);
  const backEnd = backEndWithoutNotifications(state);
  const shop = { ...merchant, catalogue: stockroom };
  const current = shop.shifts.splice(0);
  for (let day = -days; day < 0; day += 1) {
    const opening = new Date(startOfDay(day, merchant.company.timezone).getTime() + 8 * hourMs);
    const staff = new Map([
      // Maps the ID of each register to the ID of the user who sold on it. User 1 sells through the older API of the
      // back end, and user 2 through the newer one. Yesterday, user 2 sold on register 1, so that this register has
      // sales from both APIs.
      [1, day === -1 ? 2 : 1],
      [6, 3],
      [8, 2],
      [9, 2],
      // These registers were open yesterday, but are closed today.
      ...(day === -1 ? closedToday : []),
    ]);
    const till = new DemoTill(backEnd, shopOnDay(shop, opening, staff));
    sellOnDay(till, merchant, day, opening);
    if (day === -2) sellOneOfEachKind(till, 'older', opening);
    if (day === -1) sellOneOfEachKind(till, 'newer', opening);
  }
  shop.shifts.push(...current);
  sellOnFront(new DemoTill(backEnd, shop), current);
}

/** Creates the sales of a shop with a single register: one sale for each of the last ten days. */
export function prepareSmallBooks(state: State, merchant: Merchant, stockroom: Catalogue): void {
  fillStock(stockroom);
  const backEnd = backEndWithoutNotifications(state);
  const [register] = merchant.registers;
  if (!register?.openedByUserId) throw new Error(`The first register of ${merchant.schemaName} isn't open.`);
  const staff = new Map([[register.id, register.openedByUserId]]);
  const owner = state.users.find(({ id }) => id === register.openedByUserId);
  const family = owner?.flags['pos-reborn-mobile'] ? 'newer' : 'older';
  const shop = { ...merchant, catalogue: stockroom };
  const current = shop.shifts.splice(0);
  for (let day = -10; day < 0; day += 1) {
    const opening = new Date(startOfDay(day, merchant.company.timezone).getTime() + 8 * hourMs);
    const lines = [{ sku: String(9011 + day), quantity: 2 }];
    const [cash] = register.paymentMethods;
    if (!cash) throw new Error(`Register "${register.name}" has no payment method.`);
    const at = new Date(opening.getTime() + 2 * hourMs);
    const till = new DemoTill(backEnd, shopOnDay(shop, opening, staff));
    till.sell(family, at, { registerId: register.id, lines, paidWith: [cash] });
  }
  shop.shifts.push(...current);
}

/**
 * Returns a temporary back end in which the demo sales are created. Sales can trigger notifications, such as "Out of
 * Stock". These notifications are discarded together with the temporary back end, so users never see them.
 */
function backEndWithoutNotifications(state: State): BackEnd {
  return {
    state: { ...state, documents: new Map() },
    switches: defaultSwitches(),
    tokens: new IdentityTokens(),
    announcements: new Announcements(),
    log: new RequestLog(),
    printers: new ShopPrinters(),
  };
}

/**
 * Returns the shop as it was on an earlier day. `staff` maps the ID of each register that was open on this day to
 * the ID of the user who had opened it.
 */
function shopOnDay(shop: Merchant, openedAt: Date, staff: ReadonlyMap<number, number>): Merchant {
  const registers = shop.registers.flatMap((register) => {
    const userId = staff.get(register.id);
    if (userId === undefined) return [];
    const id = 1001 + shop.shifts.length;
    const closedAt = new Date(openedAt.getTime() + 14 * hourMs);
    const entries: ShiftEntry[] =
      id % 10 === 1 ? [{ kind: 'expense', paymentMethodId: paymentMethods.cash.id, amount: 120 }] : [];
    const shift = {
      id,
      registerId: register.id,
      userId,
      openedAt,
      closedAt,
      openingAmount: 500,
      entries,
    };
    shop.shifts.push(shift);
    return { ...register, status: 'Opened' as const, openedByUserId: userId, shiftId: id };
  });
  return { ...shop, registers };
}

/**
 * Gives every product enough stock for the demo sales, including the serial numbers, batches and gift cards that these
 * sales contain.
 */
function fillStock(stockroom: Catalogue): void {
  for (const { id } of stockroom.variantsAfter(0, Infinity)) {
    stockroom.change(id, ({ sku, stock, eCards, trackType }) => {
      for (const card of eCards) card.isSold = false;
      for (const row of stock) {
        row.quantity = 100_000;
        const gone = sku === '5001' ? goneSerials : sku === '5101' ? ['Y-01', 'Y-02'] : [];
        for (const trackNo of gone) {
          row.tracks.push({ id: 0, trackNo, quantity: 0, issueDate: null, expiryDate: null });
        }
        row.tracks.forEach((track, index) => {
          Object.assign(track, { id: id * 1000 + index, quantity: trackType === 'serial' ? 1 : 1000 });
        });
      }
    });
  }
}

const closedToday = [
  [3, 1],
  [4, 1],
  [10, 2],
] as const;

const goneSerials = Array.from({ length: 12 }, (_, index) => `PH-0${901 + index}`);
