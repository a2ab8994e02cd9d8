/**
 * What the device knows of money that is changing hands: a sale, a return or a received debit. It is
 * written down before each step and read again after a crash. Amounts are whole halalas.
 */
export interface PaymentRecord<Request = unknown, Answer = unknown> {
  /** the id of the cart, or of the invoice that is returned or paid off */
  readonly id: string;
  readonly kind: PaymentKind;
  readonly state: 'prepared' | 'sent' | 'stored' | 'refused';
  /** exactly what is sent, however often */
  readonly request: Request;
  /** what the back end stored */
  readonly answer?: Answer;
  /** why the back end refused it, or the terminal declined the card */
  readonly message?: string;
  readonly terminal?: Terminal;
  /** what the terminal has to take, or to pay back, in all */
  readonly share: number;
  readonly charges: readonly Charge[];
  /** The customer has gone on: from now on no refusal counts, and the offline queue delivers it. */
  readonly isLeft: boolean;
  /** The cart that was sold can't be sold again. */
  readonly isCartGone: boolean;
}

export type PaymentKind = 'sale' | 'return' | 'debit';
export type Terminal = 'surepay' | 'softpos';

/** Which terminal moves money for a payment, if any, and how much in all. */
export type TerminalShare = Pick<PaymentRecord, 'terminal' | 'share'>;

/** What a terminal moves at once. */
export interface ChargePart {
  readonly amount: number;
  /** of a refund: the purchase that it pays back, by its reference at the terminal */
  readonly purchase?: string;
}

export interface Charge extends ChargePart {
  readonly state: 'asked' | 'approved';
}

/** What a terminal said. */
export interface ChargeAnswer {
  readonly isApproved: boolean;
  /** why not, in the cashier’s language */
  readonly message?: string;
}

/** What happened. An event that can't happen to a record, such as a late answer, leaves it as it is. */
export type PaymentEvent<Request = unknown, Answer = unknown> =
  | {
      readonly type: 'pay';
      readonly id: string;
      readonly kind: PaymentKind;
      readonly request: Request;
      readonly terminal?: Terminal;
      readonly share: number;
      /** Whether it asks for the same as an attempt that the terminal declined: that is charged again. */
      isSame?(request: Request): boolean;
    }
  | ({ readonly type: 'charging' } & ChargePart)
  | ({ readonly type: 'charged' } & ChargeAnswer)
  | { readonly type: 'sending' }
  | { readonly type: 'stored'; readonly answer: Answer }
  | {
      readonly type: 'refused';
      readonly message: string;
      readonly isRegisterClosed?: boolean;
      readonly isAboutPrice?: boolean;
    }
  | { readonly type: 'cartRemoved' }
  /** The cashier goes on to the next customer, or closes the page. */
  | { readonly type: 'left' }
  | { readonly type: 'restarted' };

/** What is to be done next. */
export type PaymentStep =
  /** A charge whose answer was lost: only the cashier can see what became of it. */
  | { readonly type: 'askCashier'; readonly amount: number }
  | { readonly type: 'charge'; readonly amount: number }
  /** Only the cashier can do it, at the terminal itself. */
  | { readonly type: 'refundByHand'; readonly amount: number }
  | { readonly type: 'send' }
  | { readonly type: 'removeCart' }
  /** Into the queue and out of the records, in one transaction. */
  | { readonly type: 'queue'; readonly giveBack: number }
  /** The sale, return or debit is settled, but for what a terminal took too much. */
  | { readonly type: 'end'; readonly giveBack: number }
  | { readonly type: 'waitForCashier' };

/** The record after an event; none once there is nothing to remember. */
export function advance<Request, Answer>(
  record: PaymentRecord<Request, Answer> | undefined,
  event: PaymentEvent<Request, Answer>,
): PaymentRecord<Request, Answer> | undefined {
  if (event.type === 'pay') return prepare(record, event);
  if (!record) return undefined;
  if (isAttempt(record) && (event.type === 'left' || event.type === 'restarted')) return undefined;

  switch (event.type) {
    case 'charging': {
      const { type: _, ...part } = event;
      return { ...record, charges: [...record.charges, { ...part, state: 'asked' }] };
    }
    case 'charged':
      return { ...record, charges: answered(record.charges, event.isApproved), message: event.message };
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
      return record.state === 'prepared' ? ifPaid(record) : record;
  }
}

/**
 * The step that a record asks for. A terminal is only ever called for a tap on the sale's own page, and
 * once for each tap: `isTapped` says that one is still to be carried out.
 */
export function nextStep(record: PaymentRecord, isTapped: boolean): PaymentStep {
  const asked = record.charges.find(({ state }) => state === 'asked');
  if (asked) return { type: 'askCashier', amount: asked.amount };

  const missing = missingAmount(record);
  const giveBack = Math.max(0, paidAmount(record) - record.share);
  const charge: PaymentStep = isTapped ? { type: 'charge', amount: missing } : { type: 'waitForCashier' };
  switch (record.state) {
    case 'prepared':
      return chargesFirst(record) && missing > 0 ? charge : { type: 'send' };
    case 'sent':
      if (!record.isLeft) return { type: 'send' };
      return record.isCartGone ? { type: 'queue', giveBack } : { type: 'removeCart' };
    case 'stored':
      if (missing > 0) return isRefundedByHand(record) ? { type: 'refundByHand', amount: missing } : charge;
      return record.isCartGone ? { type: 'end', giveBack } : { type: 'removeCart' };
    case 'refused':
      return { type: 'waitForCashier' };
  }
}

/** What only the cashier can settle. Amounts in halalas. */
export interface OpenMatter {
  /**
   * "asked": what the terminal did isn’t known. "giveBack": it moved more than is due. "refundByHand": the customer’s
   * card still gets this much.
   */
  readonly type: 'asked' | 'giveBack' | 'refundByHand';
  readonly amount: number;
}

/** What a record that rests asks of the cashier. `isOver`: nothing comes of it any more, unless it is stored. */
export function matterOf(record: PaymentRecord, isOver: boolean): OpenMatter | undefined {
  // Whether the browser has forgotten the cart is nothing that a cashier could settle.
  const step = nextStep({ ...record, isCartGone: true }, false);
  if (step.type === 'askCashier') return { type: 'asked', amount: step.amount };
  if (step.type === 'refundByHand') return step;
  const isInVain = isOver && (record.state === 'prepared' || record.state === 'refused');
  const due = step.type === 'end' ? step.giveBack : 0;
  const amount = isInVain ? paidAmount(record) : due;
  return amount > 0 ? { type: 'giveBack', amount } : undefined;
}

/** What the terminal has approved so far: it stays paid, whatever becomes of the sale. */
export function paidAmount({ charges }: PaymentRecord): number {
  return charges.reduce((sum, { amount, state }) => (state === 'approved' ? sum + amount : sum), 0);
}

export function missingAmount(record: PaymentRecord): number {
  return Math.max(0, record.share - paidAmount(record));
}

/** Whether its cart, or its invoice, may not be changed or paid anew: what became of it isn't known yet. */
export function isLocked(record: PaymentRecord): boolean {
  const { state, charges } = record;
  const isUnknown =
    state === 'sent' || state === 'stored' || charges.some((charge) => charge.state === 'asked');
  return isUnknown && !isAttempt(record);
}

/** The back end counts a sale by phone terminal only once that has charged the card. Until then it is no sale. */
export function isAttempt(record: PaymentRecord): boolean {
  return isSaleByPhone(record) && record.share > 0 && record.charges.length === 0;
}

/** Everything else is sent once the money has moved. */
function chargesFirst(record: PaymentRecord): boolean {
  return !isSaleByPhone(record) && !isRefundedByHand(record);
}

/** SoftPOS takes the money of a sale that is stored. */
function isSaleByPhone({ kind, terminal }: PaymentRecord): boolean {
  return kind === 'sale' && terminal === 'softpos';
}

/** A payment device charges cards for the till, but can’t be asked to pay them back. */
function isRefundedByHand({ kind, terminal }: PaymentRecord): boolean {
  return kind === 'return' && terminal === 'surepay';
}

/** Another tap on Pay finds the record of the first one, with all that was paid by then. */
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

function answered(charges: readonly Charge[], isApproved: boolean): readonly Charge[] {
  if (!isApproved) return charges.filter(({ state }) => state !== 'asked');
  return charges.map((charge) => ({ ...charge, state: 'approved' }));
}

function refuse<Record extends PaymentRecord>(
  record: Record,
  message: string,
  isRegisterClosed = false,
): Record {
  if (record.state !== 'sent' || record.isLeft) return record;
  // The queue accepts what was paid before the register closed.
  if (isRegisterClosed && record.kind === 'sale' && paidAmount(record) > 0)
    return { ...record, isLeft: true };
  return { ...record, state: 'refused', message };
}

function leave<Record extends PaymentRecord>(record: Record): Record | undefined {
  if (record.charges.some(({ state }) => state === 'asked')) return record;
  switch (record.state) {
    case 'prepared':
    case 'refused':
      return ifPaid(record);
    case 'sent':
      // Only sales have a queue; the others are sent again until their outcome is known.
      return record.kind === 'sale' ? { ...record, isLeft: true } : record;
    case 'stored':
      return record;
  }
}

/** As long as nothing was paid or sent there is nothing to remember: the cart is as it was. */
function ifPaid<Record extends PaymentRecord>(record: Record): Record | undefined {
  return record.charges.length > 0 ? record : undefined;
}
