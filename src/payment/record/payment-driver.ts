import { signal } from '@angular/core';
import type { ConfigRow } from '../../offline/database/database-schema';
import { type MerchantRun, MerchantLeftError, type MerchantRuns } from '../../offline/merchant-run';
import {
  advance,
  type ChargeAnswer,
  type ChargePart,
  nextStep,
  type PaymentEvent,
  type PaymentKind,
  type PaymentRecord,
} from './payment-record';
import { deleteRecord, readRecord, readRecords, writeRecord } from './payment-record-store';

/** What a kind of payment does at the steps of its record. */
export interface PaymentHands<Request, Answer> {
  /** Where the terminal can't move all that is missing at once: the first part of it. */
  nextCharge?(record: PaymentRecord<Request, Answer>, missing: number): ChargePart;
  /** What the terminal said, if anything. */
  charge(record: PaymentRecord<Request, Answer>, amount: number): Promise<ChargeAnswer | undefined>;
  /** The back end’s answer; nothing when it isn’t known whether the request was stored. */
  send(record: PaymentRecord<Request, Answer>, stop: AbortSignal): Promise<Outcome<Answer> | undefined>;
  /** Settles once nobody can sell the cart again. */
  removeCart(record: PaymentRecord<Request, Answer>): void;
  /** Moves a record into the queue, with its notes, in one transaction; nothing when the record itself has to wait. */
  queue(record: PaymentRecord<Request, Answer>): Promise<Answer | undefined>;
  /** What is open of a payment has changed, or nothing is any more. */
  changed(id: string): void;
  /**
   * What the device remembers of a payment that ends, written in the transaction that forgets its record. One that
   * wasn't stored has no answer.
   */
  notes(record: PaymentRecord<Request, Answer>): readonly ConfigRow[];
  /** Everything is settled, but for `giveBack`, which the cashier is told. */
  ended(record: PaymentRecord<Request, Answer>, giveBack: number): void;
}

/** "left": there is no network to wait for, and the customer goes on. */
export type Outcome<Answer> = Extract<PaymentEvent<never, Answer>, { type: 'stored' | 'refused' | 'left' }>;

/** A payment that isn’t settled yet, and what happens to it right now. */
export interface OpenPayment<Request, Answer> {
  readonly record: PaymentRecord<Request, Answer>;
  /** "waiting": there was no answer, and it is sent again by itself. "idle": the cashier goes on. */
  readonly activity: 'idle' | 'charging' | 'sending' | 'waiting';
}

interface Circumstances {
  /** The cashier asks for it: a terminal may be called, once. */
  readonly isTapped?: boolean;
  /** Nobody waits for it. */
  readonly inBackground?: boolean;
}

/** Between attempts to send, the last for all further ones. */
const PAUSES_MS = [1_000, 3_000, 10_000, 30_000, 60_000, 300_000];

/**
 * Carries out what the records of one kind of payment ask for: writes each down before the step that it
 * guards, sends again by itself, and goes on after a restart. One payment of a kind at a time moves, over all
 * tabs.
 */
export class PaymentDriver<Request, Answer> {
  private readonly payments = signal<ReadonlyMap<string, OpenPayment<Request, Answer>>>(new Map());
  private readonly attempts = new Map<string, number>();
  private readonly timers = new Map<string, ReturnType<typeof setTimeout>>();
  /** Ends the waiting for an answer: of the terminal, or of the back end. */
  private readonly calls = new Map<string, { readonly isCharge: boolean; readonly stop: AbortController }>();

  /** Taps on Pay that a terminal is still to be called for, once the sale is stored. */
  private readonly openTaps = new Set<string>();
  private waitingCashiers = 0;

  readonly open = this.payments.asReadonly();

  constructor(
    private readonly kind: PaymentKind,
    private readonly runs: MerchantRuns,
    private readonly hands: PaymentHands<Request, Answer>,
  ) {}

  /** The cashier tapped on Pay. `check` has the last word, when no other tab pays any more. */
  async pay(
    event: Extract<PaymentEvent<Request, Answer>, { type: 'pay' }>,
    check: () => void,
  ): Promise<void> {
    await this.forCashier(async (run) => {
      check();
      const known = await readRecord<Request, Answer>(run.database, this.kind, event.id);
      await this.carryOn(run, await this.write(run, known, event), { isTapped: true });
    }, event.id);
  }

  /** The cashier saw at the terminal what became of a charge whose answer is missing. */
  answer(id: string, isApproved: boolean): Promise<void> {
    return this.tell(id, { type: 'charged', isApproved });
  }

  /** The cashier sees that the terminal does nothing any more, though it never answered. */
  stopWaiting(id: string): void {
    this.calls.get(id)?.stop.abort();
  }

  /** The cashier leaves the page for good. */
  leave(id: string): Promise<void> {
    return this.tell(id, { type: 'left' });
  }

  /** The cashier gave back what a terminal had taken too much: nothing is left to remember. */
  async confirmGivenBack(id: string): Promise<void> {
    await this.forCashier(async ({ database }) => {
      const record = await readRecord<Request, Answer>(database, this.kind, id);
      if (!record) {
        this.forget(id);
        return;
      }
      await deleteRecord(database, record, this.hands.notes(record));
      this.forget(id);
      if (record.state === 'stored') this.hands.ended(record, 0);
    }, id);
  }

  /** Goes on with what the last run of the till has left. `isLeft`: the record’s cart is gone, and its customer too. */
  async recover(isLeft: (record: PaymentRecord<Request, Answer>) => boolean): Promise<void> {
    await this.alone(async (run) => {
      for (const found of await readRecords<Request, Answer>(run.database, this.kind)) {
        let record = await this.write(run, found, { type: 'restarted' });
        // The cashier has read why it was refused.
        if (record?.state === 'refused' || (record?.state === 'sent' && isLeft(record)))
          record = await this.write(run, record, { type: 'left' });
        // Its cart is locked from now on, but nobody waits for the network here.
        if (record && nextStep(record, false).type === 'send')
          record = await this.write(run, record, { type: 'sending' });
        if (record?.state === 'sent') this.sendLater(record, 0);
        else await this.carryOn(run, record, {});
      }
    });
  }

  /** The network is back, or gone for good: no pause has to end first. */
  sendAllAgain(): void {
    for (const id of [...this.timers.keys()]) void this.sendAgain(id);
  }

  /** One more try for all that has no answer. Settles when each has one, or has failed again. */
  async sendNow(): Promise<void> {
    await Promise.all([...this.timers.keys()].map((id) => this.sendAgain(id)));
    // What was on its way already ends before this gets its turn.
    await this.alone(() => Promise.resolve());
  }

  /** Nothing goes on for a merchant who has signed out. The records stay on the device. */
  stop(): void {
    for (const timer of this.timers.values()) clearTimeout(timer);
    for (const { stop } of this.calls.values()) stop.abort();
    this.timers.clear();
    this.attempts.clear();
    this.openTaps.clear();
    this.payments.set(new Map());
  }

  private tell(id: string, event: PaymentEvent<Request, Answer>): Promise<void> {
    return this.forCashier(async (run) => {
      const known = await readRecord<Request, Answer>(run.database, this.kind, id);
      // Settled in another tab.
      if (!known) {
        this.forget(id);
        return;
      }
      await this.carryOn(run, await this.write(run, known, event), {});
    }, id);
  }

  /** Does all that follows, until it takes the cashier or the network to go on. */
  private async carryOn(
    run: MerchantRun,
    record: PaymentRecord<Request, Answer> | undefined,
    { isTapped = false, inBackground = false }: Circumstances,
  ): Promise<void> {
    while (record) {
      const step = nextStep(record, isTapped);
      switch (step.type) {
        case 'askCashier':
        case 'waitForCashier':
          this.openTaps.delete(record.id);
          this.show(record);
          return;
        case 'charge': {
          const part = this.hands.nextCharge?.(record, step.amount) ?? { amount: step.amount };
          this.openTaps.delete(record.id);
          record = await this.write(run, record, { type: 'charging', ...part });
          if (!record) return;
          const answer = await this.charge(record, part.amount);
          if (!answer) {
            if (this.isOpen(record)) this.show(record);
            return;
          }
          record = await this.write(run, record, { type: 'charged', ...answer });
          // One tap is for all parts.
          isTapped = answer.isApproved && part.amount < step.amount;
          break;
        }
        case 'removeCart':
          this.hands.removeCart(record);
          record = await this.write(run, record, { type: 'cartRemoved' });
          break;
        case 'queue': {
          const answer = await this.hands.queue(record);
          if (answer !== undefined) {
            this.forget(record.id);
            this.hands.ended({ ...record, answer }, step.giveBack);
            return;
          }
          // A cashier who has just let the customer go doesn’t wait for the answer.
          if (!inBackground) {
            this.sendLater(record, 0);
            return;
          }
          record = await this.send(run, record);
          break;
        }
        case 'send':
          if (isTapped) this.openTaps.add(record.id);
          record = await this.send(run, record);
          break;
        case 'end':
          if (step.giveBack > 0) {
            this.show(record);
            return;
          }
          await deleteRecord(run.database, record, this.hands.notes(record));
          this.forget(record.id);
          this.hands.ended(record, 0);
          return;
      }
    }
  }

  private async charge(
    record: PaymentRecord<Request, Answer>,
    amount: number,
  ): Promise<ChargeAnswer | undefined> {
    this.show(record, 'charging');
    return this.call(record.id, true, (stop) => {
      const stopped = new Promise<undefined>((resolve) => {
        stop.addEventListener('abort', () => resolve(undefined));
      });
      return Promise.race([this.hands.charge(record, amount), stopped]);
    });
  }

  /** The record after an answer; nothing when none came, and it is sent again later. */
  private async send(
    run: MerchantRun,
    prepared: PaymentRecord<Request, Answer>,
  ): Promise<PaymentRecord<Request, Answer> | undefined> {
    const record =
      prepared.state === 'sent' ? prepared : await this.write(run, prepared, { type: 'sending' });
    if (!record) return undefined;
    await run.throwIfOver();
    this.show(record, this.attempts.has(record.id) ? 'waiting' : 'sending');
    const outcome = await this.call(record.id, false, (stop) => this.hands.send(record, stop));
    const after = outcome && (await this.write(run, record, outcome));
    // Once the customer has gone, a refusal is no answer.
    if (after && (after.state !== 'sent' || after.isLeft !== record.isLeft)) {
      this.attempts.delete(record.id);
      this.sendAllAgain();
      return after;
    }
    if (this.isOpen(record)) this.sendLater(record);
    return undefined;
  }

  /** Not since `stop`. */
  private isOpen({ id }: PaymentRecord): boolean {
    return this.payments().has(id);
  }

  private async call<Result>(
    id: string,
    isCharge: boolean,
    work: (stop: AbortSignal) => Promise<Result>,
  ): Promise<Result> {
    const stop = new AbortController();
    this.calls.set(id, { isCharge, stop });
    try {
      return await work(stop.signal);
    } finally {
      this.calls.delete(id);
    }
  }

  private sendLater(record: PaymentRecord<Request, Answer>, pause?: number): void {
    const { id } = record;
    const attempt = this.attempts.get(id) ?? 0;
    this.attempts.set(id, attempt + 1);
    this.show(record, 'waiting');
    clearTimeout(this.timers.get(id));
    const ms = pause ?? PAUSES_MS[attempt] ?? PAUSES_MS.at(-1);
    this.timers.set(
      id,
      setTimeout(() => void this.sendAgain(id), ms),
    );
  }

  private async sendAgain(id: string): Promise<void> {
    clearTimeout(this.timers.get(id));
    this.timers.delete(id);
    try {
      await this.alone(async (run) => {
        const known = await readRecord<Request, Answer>(run.database, this.kind, id);
        if (!known) this.forget(id);
        else if (this.waitingCashiers > 0) this.sendLater(known);
        else await this.carryOn(run, known, { isTapped: this.openTaps.has(id), inBackground: true });
      });
    } catch (error) {
      const record = this.payments().get(id)?.record;
      if (record && !(error instanceof MerchantLeftError)) {
        console.error('A payment could not go on; it is tried again.', error);
        this.sendLater(record);
      }
    }
  }

  private async write(
    { database }: MerchantRun,
    record: PaymentRecord<Request, Answer> | undefined,
    event: PaymentEvent<Request, Answer>,
  ): Promise<PaymentRecord<Request, Answer> | undefined> {
    const after = advance(record, event);
    if (after === record) return record;
    if (after) await writeRecord(database, after);
    else if (record) await deleteRecord(database, record);
    if (record && !after) this.forget(record.id);
    return after;
  }

  /** A cashier waits for no sale of an earlier customer. */
  private async forCashier(work: (run: MerchantRun) => Promise<void>, id: string): Promise<void> {
    this.waitingCashiers++;
    for (const { isCharge, stop } of this.calls.values()) if (!isCharge) stop.abort();
    try {
      await this.alone(work);
    } catch (error) {
      if (this.payments().has(id)) await this.showWritten(id);
      throw error;
    } finally {
      this.waitingCashiers--;
    }
  }

  /** What was written last holds, such as a charge whose answer found no room. */
  private async showWritten(id: string): Promise<void> {
    const { database } = await this.runs.begin();
    const record = await readRecord<Request, Answer>(database, this.kind, id);
    if (!record) this.forget(id);
    else if (record.state === 'sent') this.sendLater(record);
    else this.show(record);
  }

  private async alone(work: (run: MerchantRun) => Promise<void>): Promise<void> {
    const run = await this.runs.begin();
    await run.alone(`payment/${this.kind}`, () => work(run));
  }

  private show(
    record: PaymentRecord<Request, Answer>,
    activity: OpenPayment<Request, Answer>['activity'] = 'idle',
  ): void {
    this.payments.update((payments) => new Map(payments).set(record.id, { record, activity }));
    this.hands.changed(record.id);
  }

  private forget(id: string): void {
    clearTimeout(this.timers.get(id));
    this.timers.delete(id);
    this.attempts.delete(id);
    this.openTaps.delete(id);
    this.payments.update((payments) => new Map([...payments].filter(([known]) => known !== id)));
    this.hands.changed(id);
  }
}
