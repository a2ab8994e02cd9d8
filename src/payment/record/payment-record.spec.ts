import { expect, it } from 'vitest';
import {
  advance,
  excessAmount,
  nextStep,
  paidAmount,
  type PaymentKind,
  type PaymentRecord,
  type PaymentStep,
  type Terminal,
} from './payment-record';

const MAX_FAULTS = 4;

/** The cart, the card terminal and the back end at one moment. Amounts are in halalas (100 halalas = 1 SAR). */
interface World {
  readonly record?: PaymentRecord<number>;
  /**
   * Whether the cart can still be paid for ("payable"), has been paid for ("sold"), or was cancelled and the customer
   * got the money back ("emptied"). For a return or a debt payment, this is the state of the invoice: "sold" then means
   * that the return or the debt payment is complete.
   */
  readonly cart: 'payable' | 'sold' | 'emptied';
  readonly isTapped: boolean;
  /**
   * The amount paid by card for each sale that the back end has stored. For a sale paid partly in cash, this is only
   * the card part.
   */
  readonly books: readonly number[];
  /**
   * Whether the back end is holding the sale back until the card is charged. It does this if the phone is the card
   * terminal.
   */
  readonly isHeld: boolean;
  /**
   * The amount of a sale whose request is still on its way to the back end, although the app no longer waits for the
   * response.
   */
  readonly late?: number;
  readonly queue?: number;
  /** The amount charged to the customer's card, minus all refunds. Cash refunds count, too. */
  readonly taken: number;
  readonly isCustomerGone: boolean;
  /**
   * Whether the terminal approved the last charge. If the terminal's answer doesn't reach the app, the app asks the
   * cashier. The simulated cashier in this test then answers with this value.
   */
  readonly lastCharge: boolean;
  readonly faults: number;
}

/** The amounts that the customer pays by card: the whole sale, a part of it, or nothing. The rest is paid in cash. */
const shares = [100, 60, 0];
const isByPhone = ({ kind, terminal }: PaymentRecord) => kind === 'sale' && terminal === 'softpos';
const refusal = { type: 'refused', message: 'Out of stock' } as const;

/**
 * Returns every state that can directly follow `world`, which is the combined state of the cart, the card terminal and
 * the back end. Each state is returned twice: as it is, and as it would be after a restart of the app, because the app
 * can restart at any time.
 */
function nextWorlds(world: World, kind: PaymentKind, terminal: Terminal): World[] {
  const { record } = world;
  const restarted = (at: World): World => ({
    ...at,
    record: advance(at.record, { type: 'restarted' }),
    isTapped: false,
    faults: at.faults + 1,
  });
  const worlds: World[] = [];

  // The cashier taps "Pay". This step also covers a double tap, and a cashier who taps "Pay" in a second browser tab.
  if ((world.cart === 'payable' && !world.isCustomerGone) || record?.state === 'stored') {
    for (const share of shares) {
      const paid = advance(record, {
        type: 'pay',
        id: 'cart',
        kind,
        share,
        request: share,
        terminal: share > 0 ? terminal : undefined,
        isSame: (request) => request === share,
      });
      const isSameAttempt = paid === record;
      worlds.push({ ...world, record: paid, isTapped: true, isHeld: isSameAttempt && world.isHeld });
    }
  }
  if (world.queue !== undefined) worlds.push({ ...enter(world, world.queue), queue: undefined });
  // Also test the case in which a request reaches the back end only after the app has stopped waiting for the response.
  // The back end then still stores the sale.
  if (world.late !== undefined) worlds.push({ ...enter(world, world.late), late: undefined });
  if (!record) return worlds;

  if (record.state === 'sent') {
    // Simulate a late response, which arrives after the app has stopped waiting for it. If the back end has stored the
    // sale, the response confirms this. Otherwise, the response is a refusal.
    const isKnown = isByPhone(record) ? world.isHeld : world.books.length > 0;
    const answer = isKnown ? ({ type: 'stored', answer: 'S-1' } as const) : refusal;
    const late = isKnown ? world.late : undefined;
    worlds.push({ ...world, record: advance(record, answer), late, faults: world.faults + 1 });
  }
  worlds.push(...leavePage(world, record));
  worlds.push(...carryOut(world, record, nextStep(record, world.isTapped)));
  return [...worlds, restarted(world), ...worlds.map(restarted)];
}

/**
 * Returns the state after the back end has received a sale. The back end adds the sale to its books only once, even if
 * the request arrives several times.
 */
function enter(world: World, sale: number): World {
  return world.books.length > 0 ? world : { ...world, books: [sale] };
}

/**
 * Simulates that the cashier closes the payment page or goes on to the next customer. If a card was charged but the
 * sale was not made, the simulated cashier gives the money back first. Returns a list with the new state of the
 * simulated world, or an empty list if the cashier can't leave the page yet, for example because the terminal is still
 * charging a card.
 */
function leavePage(world: World, record: PaymentRecord<number>): World[] {
  if (record.charges.some(({ state }) => state === 'asked')) return [];
  const isBack = record.state === 'refused' || record.state === 'prepared';
  if (isBack && paidAmount(record) > 0) {
    if (world.isCustomerGone) return [];
    return [{ ...world, record: undefined, cart: 'emptied', taken: world.taken - paidAmount(record) }];
  }
  const left = advance(record, { type: 'left' });
  const isCustomerGone = left?.state === 'sent' && record.kind === 'sale';
  return [{ ...world, record: left, isTapped: false, isCustomerGone }];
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
      const approved = {
        ...world,
        taken: world.taken + step.amount,
        books: world.isHeld ? [...world.books, record.request] : world.books,
        isTapped: false,
        lastCharge: true,
      };
      const declined = { ...world, isTapped: false, lastCharge: false, faults: fault };
      return [
        { ...approved, record: advance(asked, { type: 'charged', isApproved: true }) },
        { ...declined, record: advance(asked, { type: 'charged', isApproved: false }) },
        { ...approved, record: asked, faults: fault },
        { ...declined, record: asked },
      ];
    }
    case 'refundByHand':
      return [{ ...world, record: undefined, cart: 'sold', taken: world.taken + step.amount }];
    case 'send': {
      const sent = after({ type: 'sending' });
      const stored = isByPhone(record) ? { ...world, isHeld: true } : enter(world, record.request);
      const isKnown = isByPhone(record) ? world.isHeld : world.books.length > 0;
      const refused = (isRegisterClosed: boolean): World => ({
        ...world,
        record: advance(sent, { ...refusal, isRegisterClosed }),
        late: undefined,
        isTapped: false,
        faults: fault,
      });
      return [
        { ...stored, record: advance(sent, { type: 'stored', answer: 'S-1' }) },
        { ...stored, record: sent, faults: fault },
        { ...world, record: sent, faults: fault, ...(!isByPhone(record) && { late: record.request }) },
        ...(isKnown ? [] : [refused(false), refused(true)]),
      ];
    }
    case 'removeCart':
      return [
        { ...world, cart: 'sold', record: after({ type: 'cartRemoved' }) },
        { ...world, cart: 'sold', faults: fault },
      ];
    case 'queue':
      return [
        {
          ...world,
          record: undefined,
          queue: record.request,
          taken: world.taken - excessAmount(record),
        },
      ];
    case 'end':
      // Mark the return or debt payment as completed. Otherwise, the simulated cashier would start it again, and the
      // customer would be refunded or charged twice.
      return [
        {
          ...world,
          record: undefined,
          cart: record.kind === 'sale' ? world.cart : 'sold',
          taken: world.taken - excessAmount(record),
        },
      ];
  }
}

it.each([
  ['sale', 'surepay'],
  ['sale', 'softpos'],
  ['return', 'softpos'],
  ['return', 'surepay'],
  ['debit', 'softpos'],
] as const)(
  'a payment (%s by %s) is charged or refunded only once and stored only once, whatever fails in between',
  (kind, terminal) => {
    const start: World = {
      cart: 'payable',
      isTapped: false,
      books: [],
      isHeld: false,
      taken: 0,
      isCustomerGone: false,
      lastCharge: false,
      faults: 0,
    };
    const seen = new Set([JSON.stringify(start)]);
    let settled = 0;
    for (let worlds = [start]; worlds.length > 0;) {
      const next: World[] = [];
      for (const world of worlds) {
        const following = nextWorlds(world, kind, terminal).filter(({ faults }) => faults <= MAX_FAULTS);
        const isSettled = !world.record && world.queue === undefined;
        if (isSettled) {
          const [billed = 0, ...others] = world.books;
          expect(others, JSON.stringify(world)).toEqual([]);
          expect(world.taken, JSON.stringify(world)).toBe(billed);
          expect(world.books.length > 0, JSON.stringify(world)).toBe(world.cart === 'sold');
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
  },
);

it('a restart discards an interrupted payment unless the app had already started to send it to the back end', () => {
  const prepared = advance(undefined, { type: 'pay', id: 'cart', kind: 'sale', share: 0, request: 0 });
  expect(advance(prepared, { type: 'restarted' })).toBeUndefined();
  const sent = advance(prepared, { type: 'sending' });
  expect(advance(sent, { type: 'restarted' })).toEqual(sent);
});

const pay = { type: 'pay', id: 'cart', kind: 'sale', share: 100, request: 0, terminal: 'surepay' } as const;

it('a charge that the terminal has approved counts exactly once, even if the cashier has first said that it failed', () => {
  const asked = advance(advance(undefined, pay), { type: 'charging', amount: 100, id: 'first' });
  const charge = asked?.charges[0];
  // The answers can come from the cashier in two tabs and from the terminal.
  const paid = [false, true, true, false].reduce(
    (record, isApproved) => advance(record, { type: 'charged', isApproved, charge }),
    asked,
  );
  expect(paid && paidAmount(paid)).toBe(100);
});

it('a double tap on “Yes” counts a charge once, even if an older version of the app has stored the charge without an ID', () => {
  const asked = advance(advance(undefined, pay), { type: 'charging', amount: 100 });
  const yes = { type: 'charged', isApproved: true, charge: asked?.charges[0] } as const;
  const paid = advance(advance(asked, yes), yes);
  expect(paid && paidAmount(paid)).toBe(100);
});

const charged = (amount: number, isApproved: boolean) =>
  ({ type: 'charged', isApproved, charge: { amount, id: String(amount), state: 'asked' } }) as const;

it('if a card payment is approved after the back end has refused the sale, the cashier still sees the reason', () => {
  const sent = advance(advance(undefined, pay), { type: 'sending' });
  const refused = advance(sent, refusal);
  expect(advance(refused, charged(100, true))).toMatchObject({ message: refusal.message });
});

it('if a card payment is approved after the cashier has left the page, the app doesn’t send the old version of the sale', () => {
  // The back end refuses the first version of the sale. The second version costs more, and the cashier says that the
  // terminal has declined the difference.
  const events: Parameters<typeof advance<number, unknown>>[1][] = [
    pay,
    charged(100, true),
    { type: 'sending' },
    refusal,
    { ...pay, share: 160, request: 1 },
    charged(60, false),
    { type: 'left' },
    charged(60, true),
  ];
  const record = events.reduce<PaymentRecord<number> | undefined>(advance, undefined);
  expect(record && [paidAmount(record), nextStep(record, false)]).toEqual([160, { type: 'waitForCashier' }]);
});
