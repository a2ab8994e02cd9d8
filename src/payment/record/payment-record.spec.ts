import { expect, it } from 'vitest';
import {
  advance,
  missingAmount,
  nextStep,
  paidAmount,
  type PaymentKind,
  type PaymentRecord,
  type PaymentStep,
  type Terminal,
} from './payment-record';

const MOST_FAULTS = 4;

/** A till with its customer, terminal and back end, at one moment. Amounts in halalas. */
interface World {
  readonly record?: PaymentRecord<number>;
  /** The cart, or the invoice for a return, can be paid for. */
  readonly cart: boolean;
  readonly isTapped: boolean;
  /** What the body that is in the books says the terminal took; each entry is one sale. */
  readonly books: readonly number[];
  readonly queue?: number;
  /** on the customer's card, less what the cashier gave back */
  readonly taken: number;
  /** what the cashier was told is not paid */
  readonly notPaid: number;
  readonly isCustomerGone: boolean;
  /** What the terminal did when its answer was lost; the cashier can see it there. */
  readonly lastCharge: boolean;
  readonly faults: number;
}

/** The sale costs 100, or 60 after something was taken out of the cart. */
const prices = [100, 60];
const refusal = { type: 'refused', message: 'Out of stock' } as const;

/** Everything that can happen next, the till being closed at any point included. */
function nextWorlds(world: World, kind: PaymentKind, terminal: Terminal): World[] {
  const { record } = world;
  const restarted = (at: World): World => ({
    ...at,
    record: advance(at.record, { type: 'restarted' }),
    isTapped: false,
    faults: at.faults + 1,
  });
  const worlds: World[] = [];

  // The second tap of a double one, and one in another tab, included.
  if ((world.cart && !world.isCustomerGone) || record?.state === 'stored') {
    for (const share of prices) {
      const paid = advance(record, { type: 'pay', id: 'cart', kind, terminal, share, request: share });
      worlds.push({ ...world, record: paid, isTapped: true });
    }
  }
  if (world.queue !== undefined) {
    const books = world.books.length > 0 ? world.books : [world.queue];
    worlds.push({ ...world, queue: undefined, books });
  }
  if (!record) return worlds;

  if (record.state === 'sent') {
    // The answer to a request that the till has stopped waiting for.
    const answer = world.books.length > 0 ? ({ type: 'stored', answer: 'S-1' } as const) : refusal;
    worlds.push({ ...world, record: advance(record, answer), faults: world.faults + 1 });
  }
  worlds.push(...leavePage(world, record));
  worlds.push(...carryOut(world, record, nextStep(record, world.isTapped)));
  return [...worlds, restarted(world), ...worlds.map(restarted)];
}

/** The cashier goes on to the next customer, closes the page, or pays back what an emptied cart had cost. */
function leavePage(world: World, record: PaymentRecord<number>): World[] {
  if (record.charges.some(({ state }) => state === 'asked')) return [];
  const isBack = record.state === 'refused' || record.state === 'prepared';
  if (isBack && paidAmount(record) > 0) {
    if (world.isCustomerGone) return [];
    return [{ ...world, record: undefined, cart: false, taken: world.taken - paidAmount(record) }];
  }
  const notPaid = record.state === 'stored' ? missingAmount(record) : 0;
  const left = {
    ...world,
    record: advance(record, { type: 'left' }),
    notPaid: world.notPaid + notPaid,
    isCustomerGone: record.state === 'sent' && record.kind === 'sale',
  };
  // "Next customer" charges what the terminal still has to take; closing the page doesn't.
  return [
    { ...left, isTapped: false },
    { ...left, isTapped: notPaid === 0 },
  ];
}

function carryOut(world: World, record: PaymentRecord<number>, step: PaymentStep): World[] {
  const fault = world.faults + 1;
  const after = (event: Parameters<typeof advance<number, unknown>>[1]) => advance(record, event);
  switch (step.type) {
    case 'waitForCashier':
      return [];
    case 'askCashier':
      return [{ ...world, record: after({ type: 'charged', isApproved: world.lastCharge }) }];
    case 'charge': {
      const asked = after({ type: 'charging', amount: step.amount });
      const approved = { ...world, taken: world.taken + step.amount, isTapped: false, lastCharge: true };
      const declined = { ...world, isTapped: false, lastCharge: false, faults: fault };
      return [
        { ...approved, record: advance(asked, { type: 'charged', isApproved: true }) },
        { ...declined, record: advance(asked, { type: 'charged', isApproved: false }) },
        { ...approved, record: asked, faults: fault },
        { ...declined, record: asked },
      ];
    }
    case 'send': {
      const sent = after({ type: 'sending' });
      const isKnown = world.books.length > 0;
      const books = isKnown ? world.books : [record.request];
      const refused = (isRegisterClosed: boolean): World => ({
        ...world,
        record: advance(sent, { ...refusal, isRegisterClosed }),
        isTapped: false,
        faults: fault,
      });
      return [
        { ...world, books, record: advance(sent, { type: 'stored', answer: 'S-1' }) },
        { ...world, books, record: sent, faults: fault },
        { ...world, record: sent, faults: fault },
        ...(isKnown ? [] : [refused(false), refused(true)]),
      ];
    }
    case 'removeCart':
      return [
        { ...world, cart: false, record: after({ type: 'cartRemoved' }) },
        { ...world, cart: false, faults: fault },
      ];
    case 'queue':
      return [
        {
          ...world,
          record: undefined,
          queue: record.request,
          notPaid: world.notPaid + step.notPaid,
          taken: world.taken - step.giveBack,
        },
      ];
    case 'end':
      // An invoice can be returned again, as another return.
      return [
        {
          ...world,
          record: undefined,
          cart: world.cart && record.kind === 'sale',
          taken: world.taken - step.giveBack,
        },
      ];
  }
}

it.each([
  ['sale', 'surepay'],
  ['sale', 'softpos'],
  ['return', 'softpos'],
  ['debit', 'softpos'],
] as const)('a %s on %s is paid once and in the books once, whatever fails', (kind, terminal) => {
  const start: World = {
    cart: true,
    isTapped: false,
    books: [],
    taken: 0,
    notPaid: 0,
    isCustomerGone: false,
    lastCharge: false,
    faults: 0,
  };
  const seen = new Set([JSON.stringify(start)]);
  let settled = 0;
  for (let worlds = [start]; worlds.length > 0;) {
    const next: World[] = [];
    for (const world of worlds) {
      const following = nextWorlds(world, kind, terminal).filter(({ faults }) => faults <= MOST_FAULTS);
      const isSettled = !world.record && world.queue === undefined;
      if (isSettled) {
        const [billed = 0] = world.books;
        expect(world.taken + world.notPaid, JSON.stringify(world)).toBe(billed);
        expect(world.cart && world.books.length > 0, 'a sold cart can be sold again').toBe(false);
        settled++;
      } else {
        expect(following.length, `nothing leads on from ${JSON.stringify(world)}`).toBeGreaterThan(0);
      }
      for (const one of following) {
        const key = JSON.stringify(one);
        if (seen.has(key)) continue;
        seen.add(key);
        next.push(one);
      }
    }
    worlds = next;
  }
  expect(settled).toBeGreaterThan(10);
});

it('is only a cart again when the till was closed before anything was paid or sent', () => {
  const prepared = advance(undefined, { type: 'pay', id: 'cart', kind: 'sale', share: 0, request: 0 });
  expect(advance(prepared, { type: 'restarted' })).toBeUndefined();
  const sent = advance(prepared, { type: 'sending' });
  expect(advance(sent, { type: 'restarted' })).toEqual(sent);
});
