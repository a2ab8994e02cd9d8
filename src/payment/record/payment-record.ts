/**
 * What the device knows about the payment for a sale, a return or a debt. The device stores the record before each step
 * of the payment, and reads it again after a crash. Amounts are in halalas (100 halalas are 1 riyal).
 */
export interface PaymentRecord<Request = unknown, Answer = unknown> {
  /**
   * For a sale, the ID of the cart. For a return or a debt payment, the ID of the invoice. A record with the state
   * "ended" has an ID of its own.
   */
  readonly id: string;
  readonly kind: PaymentKind;
  /**
   * "ended": the payment is over, but the cashier still has to settle an amount with the customer, for example because
   * the terminal has charged the card too late. The record stays on the device until the cashier has confirmed this.
   */
  readonly state: 'prepared' | 'sent' | 'stored' | 'refused' | 'ended';
  /** The request to the back end. Each retry sends exactly the same data. */
  readonly request: Request;
  /** The back end's answer, such as the invoice of a sale. `undefined` until the back end has stored the payment. */
  readonly answer?: Answer;
  /** The reason why the back end refused the request or the terminal declined the card. */
  readonly message?: string;
  readonly terminal?: Terminal;
  /** The amount that the card terminal has to charge or refund. Cash and other payments aren't included. */
  readonly share: number;
  readonly charges: readonly Charge[];
  /**
   * Whether the customer has left with the products. The sale can then no longer be cancelled, so it goes into the
   * offline queue even if the back end refuses it.
   */
  readonly isLeft: boolean;
  /**
   * Whether the cart has been deleted from the device after the sale. The app deletes it so that the customer can't be
   * charged for the same cart again.
   */
  readonly isCartGone: boolean;
}

export type PaymentKind = 'sale' | 'return' | 'debit';
export type Terminal = 'surepay' | 'softpos';

/**
 * The part of a payment that goes through a card terminal: which terminal, and the amount in halalas (1 SAR = 100
 * halalas).
 */
export type TerminalShare = Pick<PaymentRecord, 'terminal' | 'share'>;

/**
 * One charge or refund at a card terminal. A sale or return can need several. For example, if the customer paid with
 * two cards, a return refunds each card separately.
 */
export interface ChargePart {
  readonly amount: number;
  /** The ID under which the terminal stores the original card purchase. Only set for refunds. */
  readonly purchase?: string;
}

export interface Charge extends ChargePart {
  readonly state: 'asked' | 'approved';
  /** Identifies the charge within the payment. Missing in records that an older version of the app has stored. */
  readonly id?: string;
}

export interface ChargeAnswer {
  readonly isApproved: boolean;
  /** The reason why the card was declined, in the cashier's language. */
  readonly message?: string;
}

/**
 * An event that can change what the device stores about a payment, such as a tap on Pay or an answer from the back end.
 */
export type PaymentEvent<Request = unknown, Answer = unknown> =
  | {
      readonly type: 'pay';
      readonly id: string;
      readonly kind: PaymentKind;
      readonly request: Request;
      readonly terminal?: Terminal;
      readonly share: number;
      /**
       * Whether `request` is for the sale that the back end has already stored. If so, tapping Pay again only charges
       * the card, and no second sale is stored.
       */
      isSame?(request: Request): boolean;
    }
  | ({ readonly type: 'charging' } & Omit<Charge, 'state'>)
  /** The terminal or the cashier has answered. If `charge` is missing, the answer is about the charge in progress. */
  | ({ readonly type: 'charged'; readonly charge?: Charge } & ChargeAnswer)
  | { readonly type: 'sending' }
  | { readonly type: 'stored'; readonly answer: Answer }
  | {
      readonly type: 'refused';
      readonly message: string;
      readonly isRegisterClosed?: boolean;
      /**
       * Whether the back end refused the sale because a product would be sold below its cost. The cashier can then
       * remove a discount and try again.
       */
      readonly isAboutPrice?: boolean;
    }
  | { readonly type: 'cartRemoved' }
  /** The cashier goes on to the next customer or closes the payment page. */
  | { readonly type: 'left' }
  | { readonly type: 'restarted' };

export type PaymentStep =
  /**
   * Ask the cashier whether the terminal approved the charge. The app didn't receive the terminal's answer, but the
   * cashier can look it up on the terminal.
   */
  | { readonly type: 'askCashier'; readonly amount: number }
  | { readonly type: 'charge'; readonly amount: number }
  /** The cashier has to refund this amount by hand at the terminal. */
  | { readonly type: 'refundByHand'; readonly amount: number }
  | { readonly type: 'send' }
  | { readonly type: 'removeCart' }
  /** The sale goes into the offline queue. If the terminal has charged too much, the app reminds the cashier later. */
  | { readonly type: 'queue' }
  /**
   * The payment is complete. If the terminal has charged or refunded too much, the cashier first has to settle the
   * difference with the customer.
   */
  | { readonly type: 'end' }
  | { readonly type: 'waitForCashier' };

/**
 * Returns what the device has to store about a payment after an event, such as a tap on Pay. Returns `undefined` if the
 * device can forget the payment.
 */
export function advance<Request, Answer>(
  record: PaymentRecord<Request, Answer> | undefined,
  event: PaymentEvent<Request, Answer>,
): PaymentRecord<Request, Answer> | undefined {
  if (event.type === 'pay') return prepare(record, event);
  if (!record) return undefined;
  if (isUnchargedPhoneSale(record) && (event.type === 'left' || event.type === 'restarted')) return undefined;

  switch (event.type) {
    case 'charging': {
      const { type: _, ...part } = event;
      return { ...record, charges: [...record.charges, { ...part, state: 'asked' }] };
    }
    case 'charged': {
      const charges = answered(record.charges, event);
      if (charges === record.charges) return record;
      // A late answer by the terminal must not hide why the back end has refused the payment.
      const message = record.state === 'refused' ? record.message : event.message;
      return { ...record, charges, message };
    }
    case 'sending':
      return { ...record, state: 'sent' };
    case 'stored':
      return record.state === 'sent' ? { ...record, state: 'stored', answer: event.answer } : record;
    case 'refused':
      return refuse(record, event.message, event.isRegisterClosed);
    case 'cartRemoved':
      return { ...record, isCartGone: true };
    case 'left':
      return leave(record);
    case 'restarted':
      return record.state === 'prepared' ? keepIfCharged(record) : record;
  }
}

/**
 * Returns the next step of a payment. `isTapped` means that the cashier has just tapped on Pay. Without a tap, the card
 * isn't charged. If the card is declined, the cashier has to tap again.
 */
export function nextStep(record: PaymentRecord, isTapped: boolean): PaymentStep {
  const asked = record.charges.find(({ state }) => state === 'asked');
  if (asked) return { type: 'askCashier', amount: asked.amount };

  const missing = missingAmount(record);
  const charge: PaymentStep = isTapped ? { type: 'charge', amount: missing } : { type: 'waitForCashier' };
  switch (record.state) {
    case 'prepared':
      return chargesFirst(record) && missing > 0 ? charge : { type: 'send' };
    case 'sent':
      if (!record.isLeft) return { type: 'send' };
      return { type: record.isCartGone ? 'queue' : 'removeCart' };
    case 'stored':
      if (missing > 0) return isRefundedByHand(record) ? { type: 'refundByHand', amount: missing } : charge;
      return { type: record.isCartGone ? 'end' : 'removeCart' };
    case 'refused':
    case 'ended':
      return { type: 'waitForCashier' };
  }
}

/** What the cashier still has to do for a payment, such as giving money back. The amount is in halalas. */
export interface CashierTask {
  /**
   * What the cashier has to do:
   * - "asked": tell the app whether the terminal approved the payment.
   * - "giveBack": settle a difference of `amount` with the customer. After a sale, the customer has paid too much, so
   *   give the money back. After a return, the customer was refunded too much, so collect the money.
   * - "refundByHand": refund the card at the terminal, because the app can't.
   */
  readonly type: 'asked' | 'giveBack' | 'refundByHand';
  readonly amount: number;
}

/**
 * Returns what the cashier still has to do for a payment, or `undefined` if there is nothing to do. `isAbandoned` means
 * that the sale was given up, for example because the cart was cleared. The customer then gets the money back, unless
 * the back end has already stored the sale.
 */
export function cashierTaskOf(record: PaymentRecord, isAbandoned: boolean): CashierTask | undefined {
  // Find out what the cashier has to do next, such as giving money back. `nextStep` returns only one step, and that may
  // be clearing the cart, which the app does by itself. So pretend that the cart has been cleared, to get the step
  // after it.
  const step = nextStep({ ...record, isCartGone: true }, false);
  if (step.type === 'askCashier') return { type: 'asked', amount: step.amount };
  if (step.type === 'refundByHand') return step;
  const isInVain = isAbandoned && (record.state === 'prepared' || record.state === 'refused');
  const due = step.type === 'end' ? excessAmount(record) : 0;
  const amount = isInVain ? paidAmount(record) : due;
  return amount > 0 ? { type: 'giveBack', amount } : undefined;
}

/** Returns the amount that the terminal has charged or refunded so far, in halalas. */
export function paidAmount({ charges }: PaymentRecord): number {
  return charges.reduce((sum, { amount, state }) => (state === 'approved' ? sum + amount : sum), 0);
}

export function missingAmount(record: PaymentRecord): number {
  return Math.max(0, record.share - paidAmount(record));
}

/** Returns the amount that the terminal has charged or refunded too much, in halalas. */
export function excessAmount(record: PaymentRecord): number {
  return Math.max(0, paidAmount(record) - record.share);
}

/**
 * Returns whether the outcome of the payment is still unknown. Until it is known, the cart or invoice must not be
 * changed or paid again.
 */
export function isLocked(record: PaymentRecord): boolean {
  const { state, charges } = record;
  const isUnknown =
    state === 'sent' || state === 'stored' || charges.some((charge) => charge.state === 'asked');
  return isUnknown && !isUnchargedPhoneSale(record);
}

/**
 * Returns whether this is a sale for which the phone serves as the card terminal and hasn't charged the card yet. The
 * app can still discard such a sale, because the back end completes it only after the charge.
 */
export function isUnchargedPhoneSale(record: PaymentRecord): boolean {
  return isSaleByPhone(record) && record.share > 0 && record.charges.length === 0;
}

/** Returns whether the card is charged before the request is sent to the back end. This is the normal order. */
function chargesFirst(record: PaymentRecord): boolean {
  return !isSaleByPhone(record) && !isRefundedByHand(record);
}

/**
 * Returns whether the phone's own card terminal (SoftPOS) charges the card for this sale. In this case, the back end
 * has to store the sale before the card is charged.
 */
function isSaleByPhone({ kind, terminal }: PaymentRecord): boolean {
  return kind === 'sale' && terminal === 'softpos';
}

/**
 * Returns whether the cashier has to refund the card by hand. The app can charge cards with the built-in terminal of a
 * payment device, but can't refund them there.
 */
function isRefundedByHand({ kind, terminal }: PaymentRecord): boolean {
  return kind === 'return' && terminal === 'surepay';
}

/**
 * Returns the payment record after a tap on Pay. If a card was already charged after an earlier tap, the new record
 * contains this charge, so that the customer doesn't pay the amount twice.
 */
function prepare<Request, Answer>(
  record: PaymentRecord<Request, Answer> | undefined,
  event: Extract<PaymentEvent<Request, Answer>, { type: 'pay' }>,
): PaymentRecord<Request, Answer> {
  if (record && (isLocked(record) || (record.state === 'stored' && event.isSame?.(record.request))))
    return record;
  const { id, kind, request, terminal, share } = event;
  return {
    id,
    kind,
    request,
    terminal,
    share,
    state: 'prepared',
    charges: record?.charges ?? [],
    isLeft: false,
    isCartGone: kind !== 'sale',
  };
}

/**
 * Returns the charges after an answer from the terminal or the cashier. There can be two different answers to the same
 * charge, for example if the cashier says that it failed, and the terminal approves it later. The approval then counts,
 * because the customer has paid.
 */
function answered(
  charges: readonly Charge[],
  { isApproved, charge }: { readonly isApproved: boolean; readonly charge?: Charge },
): readonly Charge[] {
  const known = charges.find(({ id, state }) => (charge?.id ? id === charge.id : state === 'asked'));
  // Without an ID, a charge that isn't in the list may already be there as approved. Don't count it again.
  const open = known ?? (isApproved && charge?.id ? charge : undefined);
  if (!open || open.state === 'approved') return charges;
  const others = charges.filter((other) => other !== known);
  return isApproved ? [...others, { ...open, state: 'approved' }] : others;
}

/**
 * Returns the updated record of a payment that the back end has refused. The record keeps the card charges, so the next
 * tap on Pay charges only what hasn't been charged yet. If the cashier clears the cart instead, the customer gets the
 * money back.
 */
function refuse<Record extends PaymentRecord>(
  record: Record,
  message: string,
  isRegisterClosed = false,
): Record {
  if (record.state !== 'sent' || record.isLeft) return record;
  // The customer has paid by card, but the register was closed before the back end got the sale. The back end still
  // accepts such a sale from the offline queue. So set `isLeft`, which puts the sale into that queue.
  if (isRegisterClosed && record.kind === 'sale' && paidAmount(record) > 0)
    return { ...record, isLeft: true };
  return { ...record, state: 'refused', message };
}

function leave<Record extends PaymentRecord>(record: Record): Record | undefined {
  if (record.charges.some(({ state }) => state === 'asked')) return record;
  switch (record.state) {
    case 'prepared':
      // The cashier may change the cart now. "refused" makes the sale wait for the next tap on Pay. Otherwise, a late
      // approval by the card terminal would complete the sale with the old cart.
      return keepIfCharged(record.kind === 'sale' ? { ...record, state: 'refused' } : record);
    case 'refused':
      return keepIfCharged(record);
    case 'sent':
      // The back end hasn't answered yet. `isLeft` puts a sale into the offline queue, so that the cashier doesn't have
      // to wait for the answer. Returns and debt payments have no such queue, so the app sends them again until the
      // back end answers.
      return record.kind === 'sale' ? { ...record, isLeft: true } : record;
    case 'stored':
    case 'ended':
      return record;
  }
}

/**
 * Returns the record if a card was charged or may have been charged. Otherwise, returns `undefined`: no money has
 * moved, so the record can be deleted, and the cashier can change the cart or start a new payment.
 */
function keepIfCharged<Record extends PaymentRecord>(record: Record): Record | undefined {
  return record.charges.length > 0 ? record : undefined;
}
