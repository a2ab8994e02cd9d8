import { signal, type Signal } from '@angular/core';
import { GrowingPause } from '../../core/timing/growing-pause';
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
  charge(record: PaymentRecord<Request, Answer>, part: ChargePart): Promise<ChargeAnswer | undefined>;
  /** The back end’s answer; nothing when it isn’t known whether the request was stored. */
  send(record: PaymentRecord<Request, Answer>, stop: AbortSignal): Promise<Outcome<Answer> | undefined>;
  /** After a restart: the cart is gone, and its customer too. */
  isLeft?(record: PaymentRecord<Request, Answer>): boolean;
  /** Settles once nobody can sell the cart again. */
  removeCart?(record: PaymentRecord<Request, Answer>): void;
  /** Moves a record into the queue, with its notes, in one transaction; nothing when the record itself has to wait. */
  queue?(record: PaymentRecord<Request, Answer>): Promise<Answer | undefined>;
  /** What is open of a payment has changed, or nothing is any more. */
  changed?(id: string): void;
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

/** What the driver keeps in mind of an open payment: one object, from its first step to its last. */
interface Course {
  /** until it is sent again; nothing while each try has had its answer */
  pause?: GrowingPause;
  /** Ends the waiting for an answer: of the terminal, or of the back end. */
  call?: { readonly isCharge: boolean; readonly stop: AbortController };
  /** The terminal is still to be called for a tap on Pay, once the sale is stored. */
  isTapped: boolean;
}

interface DrivenPayment<Request, Answer> extends OpenPayment<Request, Answer> {
  readonly course: Course;
}

interface Circumstances {
  /** The cashier asks for it: a terminal may be called, once. */
  readonly isTapped?: boolean;
  /** Nobody waits for it. */
  readonly inBackground?: boolean;
}

/** Between attempts to send. */
const FIRST_PAUSE_MS = 1_000;
const LONGEST_PAUSE_MS = 300_000;

/**
 * Carries out what the records of one kind of payment ask for: writes each down before the step that it
 * guards, sends again by itself, and goes on after a restart. One payment of a kind at a time moves, over all
 * tabs.
 */
export class PaymentDriver<Request, Answer> {
  private readonly payments = signal<ReadonlyMap<string, DrivenPayment<Request, Answer>>>(new Map());
  private waitingCashiers = 0;

  readonly open: Signal<ReadonlyMap<string, OpenPayment<Request, Answer>>> = this.payments.asReadonly();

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
    this.courseOf(id)?.call?.stop.abort();
  }

  /** The cashier leaves the page for good. */
  leave(id: string): Promise<void> {
    return this.tell(id, { type: 'left' });
  }

  /** The cashier gave back what was still due: nothing is left to remember. */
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

  /** Goes on with what the last run of the till has left. */
  async recover(): Promise<void> {
    await this.alone(async (run) => {
      for (const found of await readRecords<Request, Answer>(run.database, this.kind)) {
        let record = await this.write(run, found, { type: 'restarted' });
        // The cashier has read why it was refused.
        if (record?.state === 'refused' || (record?.state === 'sent' && this.hands.isLeft?.(record)))
          record = await this.write(run, record, { type: 'left' });
        // Its cart is locked from now on, but nobody waits for the network here.
        if (record && nextStep(record, false).type === 'send')
          record = await this.write(run, record, { type: 'sending' });
        if (record?.state === 'sent') this.sendAtOnce(record);
        else await this.carryOn(run, record, {});
      }
    });
  }

  /** The network is back, or gone for good: no pause has to end first. */
  sendAllAgain(): void {
    for (const id of this.waitingIds()) void this.sendAgain(id);
  }

  /** One more try for all that has no answer. Settles when each has one, or has failed again. */
  async sendNow(): Promise<void> {
    await Promise.all(this.waitingIds().map((id) => this.sendAgain(id)));
    // What was on its way already ends before this gets its turn.
    await this.alone(() => Promise.resolve());
  }

  /** Nothing goes on for a merchant who has signed out. The records stay on the device. */
  stop(): void {
    for (const { course } of this.payments().values()) {
      course.pause?.cancel();
      course.call?.stop.abort();
    }
    this.payments.set(new Map());
  }

  private courseOf(id: string): Course | undefined {
    return this.payments().get(id)?.course;
  }

  private waitingIds(): string[] {
    const waiting = [...this.payments()].filter(([, { course }]) => course.pause?.isOn);
    return waiting.map(([id]) => id);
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
        case 'refundByHand':
        case 'waitForCashier':
          this.show(record).isTapped = false;
          return;
        case 'charge': {
          const part = this.hands.nextCharge?.(record, step.amount) ?? { amount: step.amount };
          const course = this.courseOf(record.id);
          if (course) course.isTapped = false;
          record = await this.write(run, record, { type: 'charging', ...part });
          if (!record) return;
          const answer = await this.charge(record, part);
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
          this.hands.removeCart?.(record);
          record = await this.write(run, record, { type: 'cartRemoved' });
          break;
        case 'queue': {
          const answer = await this.hands.queue?.(record);
          if (answer !== undefined) {
            this.forget(record.id);
            this.hands.ended({ ...record, answer }, step.giveBack);
            return;
          }
          // A cashier who has just let the customer go doesn’t wait for the answer.
          if (!inBackground) {
            this.sendAtOnce(record);
            return;
          }
          record = await this.send(run, record);
          break;
        }
        case 'send':
          record = await this.send(run, record, isTapped);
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
    part: ChargePart,
  ): Promise<ChargeAnswer | undefined> {
    const course = this.show(record, 'charging');
    return this.call(course, true, (stop) => {
      const stopped = new Promise<undefined>((resolve) => {
        stop.addEventListener('abort', () => resolve(undefined));
      });
      return Promise.race([this.hands.charge(record, part), stopped]);
    });
  }

  /** The record after an answer; nothing when none came, and it is sent again later. */
  private async send(
    run: MerchantRun,
    prepared: PaymentRecord<Request, Answer>,
    isTapped = false,
  ): Promise<PaymentRecord<Request, Answer> | undefined> {
    const record =
      prepared.state === 'sent' ? prepared : await this.write(run, prepared, { type: 'sending' });
    if (!record) return undefined;
    await run.throwIfOver();
    const course = this.show(record, this.courseOf(record.id)?.pause ? 'waiting' : 'sending');
    course.isTapped ||= isTapped;
    const outcome = await this.call(course, false, (stop) => this.hands.send(record, stop));
    const after = outcome && (await this.write(run, record, outcome));
    // Once the customer has gone, a refusal is no answer.
    if (after && (after.state !== 'sent' || after.isLeft !== record.isLeft)) {
      course.pause?.cancel();
      course.pause = undefined;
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
    course: Course,
    isCharge: boolean,
    work: (stop: AbortSignal) => Promise<Result>,
  ): Promise<Result> {
    const stop = new AbortController();
    course.call = { isCharge, stop };
    try {
      return await work(stop.signal);
    } finally {
      course.call = undefined;
    }
  }

  private sendLater(record: PaymentRecord<Request, Answer>): void {
    this.showWaiting(record).before(() => void this.sendAgain(record.id));
  }

  private sendAtOnce(record: PaymentRecord<Request, Answer>): void {
    this.showWaiting(record);
    void this.sendAgain(record.id);
  }

  private showWaiting(record: PaymentRecord<Request, Answer>): GrowingPause {
    return (this.show(record, 'waiting').pause ??= new GrowingPause(FIRST_PAUSE_MS, LONGEST_PAUSE_MS));
  }

  private async sendAgain(id: string): Promise<void> {
    const course = this.courseOf(id);
    if (!course) return;
    course.pause?.cancel();
    try {
      await this.alone(async (run) => {
        const known = await readRecord<Request, Answer>(run.database, this.kind, id);
        if (!known) this.forget(id);
        else if (this.waitingCashiers > 0) this.sendLater(known);
        else await this.carryOn(run, known, { isTapped: this.courseOf(id)?.isTapped, inBackground: true });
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
    for (const { course } of this.payments().values())
      if (course.call?.isCharge === false) course.call.stop.abort();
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
  ): Course {
    const course = this.courseOf(record.id) ?? { isTapped: false };
    this.payments.update((payments) => new Map(payments).set(record.id, { record, activity, course }));
    this.hands.changed?.(record.id);
    return course;
  }

  private forget(id: string): void {
    this.courseOf(id)?.pause?.cancel();
    this.payments.update((payments) => new Map([...payments].filter(([known]) => known !== id)));
    this.hands.changed?.(id);
  }
}
