import { signal, type Signal } from '@angular/core';
import { firstValueFrom, Subject } from 'rxjs';
import { RetryDelay } from '../../core/timing/retry-delay';
import type { ConfigRow } from '../../offline/database/database-schema';
import { type MerchantRun, MerchantLeftError, type MerchantRuns } from '../../offline/merchant-run';
import {
  advance,
  type ChargeAnswer,
  type ChargePart,
  excessAmount,
  nextStep,
  type PaymentEvent,
  type PaymentKind,
  type PaymentRecord,
} from './payment-record';
import { deleteRecord, readRecord, readRecords, writeRecord } from './payment-record-store';

/** The operations that each kind of payment (sale, return or debt payment) has to provide. */
export interface PaymentOperations<Request, Answer> {
  /**
   * Returns the next part to charge or refund. `missing` is the amount that is still open. Implement this method only
   * if the terminal can't always process the whole amount at once.
   */
  nextCharge?(record: PaymentRecord<Request, Answer>, missing: number): ChargePart;
  /** Charges or refunds a card at the terminal. Resolves to `undefined` if the terminal gave no clear answer. */
  charge(record: PaymentRecord<Request, Answer>, part: ChargePart): Promise<ChargeAnswer | undefined>;
  /**
   * Sends `record.request` to the back end. Resolves to `undefined` if it isn't known whether the back end has stored
   * the payment.
   */
  send(record: PaymentRecord<Request, Answer>, stop: AbortSignal): Promise<Outcome<Answer> | undefined>;
  /**
   * Returns whether the cashier had left this payment and started the next sale before the app was closed. After a
   * restart, the app moves such a payment into the offline queue if the back end hasn't confirmed it.
   */
  isLeft?(record: PaymentRecord<Request, Answer>): boolean;
  /** Removes the cart from the device after the sale, so that the customer can't be charged for it again. */
  removeCart?(record: PaymentRecord<Request, Answer>): void;
  /**
   * Stores the sale in the offline queue, and deletes `record` from the device in the same transaction. If the sale
   * can't be stored, for example because the device is out of storage, `record` stays and the promise resolves to
   * `undefined`.
   */
  queue?(record: PaymentRecord<Request, Answer>): Promise<Answer | undefined>;
  /** Reacts to a change in a payment's state, for example by locking the cart while the customer is paying. */
  changed?(id: string): void;
  /**
   * Returns the data that the device has to keep after the payment is settled, such as a receipt that still has to be
   * printed. `record.answer` is the back end's answer. It is missing if the back end refused the payment and the
   * cashier gave the money back.
   */
  notes(record: PaymentRecord<Request, Answer>): readonly ConfigRow[];
  /** Called when a payment is complete. */
  ended(record: PaymentRecord<Request, Answer>): void;
  /**
   * Asks the cashier to settle an amount with the customer after the payment has ended. Resolves when the cashier has
   * confirmed this. `record` has the state "ended".
   */
  remind(record: PaymentRecord<Request, Answer>): Promise<void>;
}

/**
 * The outcome of a request to the back end. "left" means that the back end didn't answer because there is no network.
 * The device then completes the sale itself, so the customer doesn't have to wait.
 */
export type Outcome<Answer> = Extract<PaymentEvent<never, Answer>, { type: 'stored' | 'refused' | 'left' }>;

/**
 * A payment that isn't complete yet, with its stored record and its current activity, such as waiting for the back end.
 */
export interface OpenPayment<Request, Answer> {
  readonly record: PaymentRecord<Request, Answer>;
  /**
   * "waiting": the back end didn't respond, and the app will send the request again. "idle": the payment only continues
   * when the cashier does something.
   */
  readonly activity: 'idle' | 'charging' | 'sending' | 'waiting';
}

/** The part of a payment's state that is only kept in memory. It is lost when the app closes. */
interface PaymentProgress {
  /** The pause before the request is sent again. `undefined` if the back end responded to the last request. */
  pause?: RetryDelay;
  /** The running call to the terminal or the back end. `stop` ends the wait for its response. */
  call?: { readonly isCharge: boolean; readonly stop: AbortController };
  /**
   * True from the tap on Pay until the terminal is asked to charge the card. There can be a wait in between: if the
   * phone itself is the card terminal, the back end has to store the sale before the card is charged.
   */
  isTapped: boolean;
}

interface DrivenPayment<Request, Answer> extends OpenPayment<Request, Answer> {
  readonly progress: PaymentProgress;
}

/** What the cashier has said about a charge to which the terminal gave no clear answer. */
interface CashierAnswer {
  readonly chargeId: string;
  readonly isApproved: boolean;
}

interface StepOptions {
  /** Whether the cashier has just tapped the Pay button. The app charges the card only if `isTapped` is `true`. */
  readonly isTapped?: boolean;
  /** True if the payment continues in the background and no cashier is waiting for it. */
  readonly inBackground?: boolean;
}

/** The pause before the first retry of a request. Each further pause is twice as long, up to `MAX_PAUSE_MS`. */
const FIRST_PAUSE_MS = 1_000;
const MAX_PAUSE_MS = 300_000;

/**
 * Carries out the steps of all payments of one kind (sales, returns or debt payments). Each step is stored before it
 * begins, so that a payment can continue after a crash without charging the card twice. If the back end doesn't answer
 * a request, the request is sent again. Only one payment of each kind is processed at a time, even if the app is open
 * in several tabs.
 */
export class PaymentDriver<Request, Answer> {
  private readonly payments = signal<ReadonlyMap<string, DrivenPayment<Request, Answer>>>(new Map());
  private waitingCashiers = 0;
  /** The IDs of the charges about which the cashier has said that the terminal didn't approve them. */
  private readonly deniedCharges = new Set<string>();
  /** Shares the cashier's answers with the other tabs, because one of them may still be waiting for the terminal. */
  private readonly otherTabs = new BroadcastChannel('answers about charges');
  private readonly stopped = new Subject<void>();

  readonly open: Signal<ReadonlyMap<string, OpenPayment<Request, Answer>>> = this.payments.asReadonly();

  constructor(
    private readonly kind: PaymentKind,
    private readonly runs: MerchantRuns,
    private readonly operations: PaymentOperations<Request, Answer>,
  ) {
    this.otherTabs.onmessage = ({ data }: MessageEvent<CashierAnswer>) => this.noteAnswer(data);
  }

  /**
   * Starts a payment after the cashier has tapped on Pay. If another tab is working on a payment, waits until that work
   * has ended. Then calls `check`, which throws an error if this payment must not begin.
   */
  async pay(
    event: Extract<PaymentEvent<Request, Answer>, { type: 'pay' }>,
    check: () => void,
  ): Promise<void> {
    await this.withPriority(async (run) => {
      check();
      const known = await readRecord<Request, Answer>(run.database, this.kind, event.id);
      await this.runSteps(run, await this.write(run, known, event), { isTapped: true });
    }, event.id);
  }

  /**
   * Records the cashier's answer to the question whether the card was charged. The app asks this question if the
   * terminal gave no clear result.
   */
  async answer(id: string, isApproved: boolean): Promise<void> {
    const charge = this.payments()
      .get(id)
      ?.record.charges.find(({ state }) => state === 'asked');
    if (charge?.id) {
      const answer: CashierAnswer = { chargeId: charge.id, isApproved };
      this.noteAnswer(answer);
      this.otherTabs.postMessage(answer);
    }
    await this.applyEvent(id, { type: 'charged', isApproved, charge });
  }

  /**
   * Stops waiting for a card terminal that doesn't respond. The app then asks the cashier whether the terminal approved
   * the charge. If the terminal approves the charge later, this counts even if the cashier has said "No".
   */
  stopWaiting(id: string): void {
    this.progressOf(id)?.call?.stop.abort();
  }

  /**
   * Cancels the payment if this is still possible. If the sale was already sent, but the back end hasn't answered yet,
   * puts the sale into the offline queue instead. Call this method when the cashier closes the payment page or goes on
   * to the next customer.
   */
  async leave(id: string): Promise<void> {
    await this.applyEvent(id, { type: 'left' });
  }

  /**
   * Marks a payment as settled and deletes its record from the device. Call this method when the cashier has given
   * money back to the customer, or when the customer has paid back a refund that was too high.
   */
  async confirmGivenBack(id: string): Promise<void> {
    await this.withPriority(async ({ database }) => {
      const record = await readRecord<Request, Answer>(database, this.kind, id);
      if (!record) {
        this.forget(id);
        return;
      }
      await deleteRecord(database, record, this.operations.notes(record));
      this.forget(id);
      if (record.state === 'stored') this.operations.ended(record);
    }, id);
  }

  /**
   * Reminds the cashier of an amount that has to be settled with the customer, although the payment has ended. `record`
   * has the state "ended". The device stores it until the cashier has confirmed the reminder, so that a restart repeats
   * the reminder.
   */
  async remind(record: PaymentRecord<Request, Answer>): Promise<void> {
    const run = await this.runs.begin();
    const isStored = await writeRecord(run.database, record).then(
      () => true,
      (error: unknown) => {
        console.warn('A reminder could not be stored. A restart would not repeat it.', error);
        return false;
      },
    );
    await this.remindUntilConfirmed(run, record, isStored);
  }

  /** Continues the payments that were open when the app was last closed. */
  async recover(): Promise<void> {
    await this.withLock(async (run) => {
      for (const found of await readRecords<Request, Answer>(run.database, this.kind)) {
        if (found.state === 'ended') {
          void this.remindUntilConfirmed(run, found);
          continue;
        }
        let record = await this.write(run, found, { type: 'restarted' });
        // Clean up payments that no cashier is waiting for any more. Delete a payment that the back end refused, but
        // keep it if the card was charged, so that the customer can get the money back. Move a sale that the back end
        // hasn't confirmed to the offline queue, to be uploaded later.
        if (record?.state === 'refused' || (record?.state === 'sent' && this.operations.isLeft?.(record)))
          record = await this.write(run, record, { type: 'left' });
        // When the app starts, mark the payment as sent before sending it, so that its cart is locked at once. Then
        // send the request in the background, so that the start doesn't wait for the network.
        if (record && nextStep(record, false).type === 'send')
          record = await this.write(run, record, { type: 'sending' });
        if (record?.state === 'sent') this.sendAtOnce(record);
        else await this.runSteps(run, record, {});
      }
    });
  }

  /**
   * Immediately resends all payments that the back end hasn't confirmed yet, instead of waiting for their next
   * scheduled retry. Call this when the back end may be reachable again. Also call it when the device goes offline,
   * because an attempt to send a sale without a network moves the sale to the offline queue.
   */
  sendAllAgain(): void {
    for (const id of this.waitingIds()) void this.sendAgain(id);
  }

  /**
   * Resends all payments that the back end hasn't answered yet. Resolves once each of them has an answer or has failed
   * again.
   */
  async sendNow(): Promise<void> {
    await Promise.all(this.waitingIds().map((id) => this.sendAgain(id)));
    // Also wait for requests that are already running, because `waitingIds()` lists only payments that wait for a
    // retry. A running request holds the lock until it ends, so this empty task can't run before then.
    await this.withLock(() => Promise.resolve());
  }

  /** Stops all work when the user signs out. The payments stay on the device and continue after the next sign-in. */
  stop(): void {
    this.stopped.next();
    for (const { progress } of this.payments().values()) {
      progress.pause?.cancel();
      progress.call?.stop.abort();
    }
    this.payments.set(new Map());
  }

  private noteAnswer({ chargeId, isApproved }: CashierAnswer): void {
    if (isApproved) this.deniedCharges.delete(chargeId);
    else this.deniedCharges.add(chargeId);
  }

  private progressOf(id: string): PaymentProgress | undefined {
    return this.payments().get(id)?.progress;
  }

  private waitingIds(): string[] {
    const waiting = [...this.payments()].filter(([, { progress }]) => progress.pause?.isOn);
    return waiting.map(([id]) => id);
  }

  /**
   * Returns `false` if the event has no effect, because the payment has already ended or `isMeant` returns `false` for
   * its record.
   */
  private async applyEvent(
    id: string,
    event: PaymentEvent<Request, Answer>,
    isMeant: (known: PaymentRecord<Request, Answer>) => boolean = () => true,
  ): Promise<boolean> {
    let isOpen = false;
    await this.withPriority(async (run) => {
      const known = await readRecord<Request, Answer>(run.database, this.kind, id);
      // If the payment is no longer stored on the device, another tab has settled it. Remove it from this tab, too.
      if (!known) {
        this.forget(id);
        return;
      }
      if (!isMeant(known)) return;
      isOpen = true;
      await this.runSteps(run, await this.write(run, known, event), {});
    }, id);
    return isOpen;
  }

  /** Carries out one step after another, until the payment is settled or has to wait for the cashier or the network. */
  private async runSteps(
    run: MerchantRun,
    record: PaymentRecord<Request, Answer> | undefined,
    { isTapped = false, inBackground = false }: StepOptions,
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
          const part = this.operations.nextCharge?.(record, step.amount) ?? { amount: step.amount };
          const id = crypto.randomUUID();
          const progress = this.progressOf(record.id);
          if (progress) progress.isTapped = false;
          record = await this.write(run, record, { type: 'charging', ...part, id });
          if (!record) return;
          const answer = await this.charge(record, part);
          if (!answer) {
            if (this.isOpen(record)) this.show(record);
            return;
          }
          record = await this.write(run, record, { type: 'charged', ...answer });
          // If the amount has to be split into several parts, continue with the next part as if the cashier had tapped
          // Pay again. One tap is enough for all parts.
          isTapped = answer.isApproved && part.amount < step.amount;
          break;
        }
        case 'removeCart':
          this.operations.removeCart?.(record);
          record = await this.write(run, record, { type: 'cartRemoved' });
          break;
        case 'queue': {
          const answer = await this.operations.queue?.(record);
          if (answer !== undefined) {
            this.forget(record.id);
            this.operations.ended({ ...record, answer });
            return;
          }
          // The device couldn't queue the sale, so the sale has to be sent to the back end. If a cashier is waiting
          // (`inBackground` is `false`), only start the request and don't wait for the response, so that the cashier
          // can go on.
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
          if (excessAmount(record) > 0) {
            this.show(record);
            return;
          }
          await deleteRecord(run.database, record, this.operations.notes(record));
          this.forget(record.id);
          this.operations.ended(record);
          return;
      }
    }
  }

  private async charge(
    record: PaymentRecord<Request, Answer>,
    part: ChargePart,
  ): Promise<ChargeAnswer | undefined> {
    const progress = this.show(record, 'charging');
    return this.call(progress, true, (stop) => {
      const answer = this.operations.charge(record, part);
      const stopped = new Promise<undefined>((resolve) => {
        stop.addEventListener('abort', () => {
          void this.useLateAnswer(record, answer);
          resolve(undefined);
        });
      });
      return Promise.race([answer, stopped]);
    });
  }

  private async useLateAnswer(
    record: PaymentRecord<Request, Answer>,
    answer: Promise<ChargeAnswer | undefined>,
  ): Promise<void> {
    try {
      const given = await answer;
      if (!given) return;
      const charge = record.charges.find(({ state }) => state === 'asked');
      // If the back end had stored the sale before the charge, the charge pays only for that sale. It doesn't count for
      // a later attempt to sell the same cart, because the back end stores that attempt as another sale.
      const isOpen = await this.applyEvent(
        record.id,
        { type: 'charged', ...given, charge },
        ({ answer: stored }) => !record.answer || JSON.stringify(stored) === JSON.stringify(record.answer),
      );
      // After the cashier has said "No", the customer may have paid in another way, which ends the payment.
      if (isOpen || !given.isApproved || !charge?.id || !this.deniedCharges.has(charge.id)) return;
      // Don't use the ID of the payment, because another attempt to pay for the same cart may already have this ID.
      await this.remind({
        ...record,
        id: charge.id,
        state: 'ended',
        charges: [{ ...charge, state: 'approved' }],
      });
    } catch (error) {
      console.warn('A late answer of the card terminal could not be used. The cashier has to answer.', error);
    }
  }

  /**
   * Shows a reminder in only one tab at a time. Otherwise, the cashier could settle the same amount with the customer
   * once in each tab.
   */
  private async remindUntilConfirmed(
    run: MerchantRun,
    record: PaymentRecord<Request, Answer>,
    isStored = true,
  ): Promise<void> {
    const { kind, id } = record;
    const show = async () => {
      // The cashier may have confirmed the reminder in another tab in the meantime.
      if (isStored && !(await readRecord(run.database, kind, id))) return;
      const confirmed = this.operations.remind(record).then(() => deleteRecord(run.database, record));
      await Promise.race([confirmed, firstValueFrom(this.stopped)]);
    };
    await run.runExclusively(`reminder/${kind}/${id}`, show).catch((error: unknown) => {
      if (!(error instanceof MerchantLeftError))
        console.warn('A reminder could not be shown. The app shows it after the next start.', error);
    });
  }

  /**
   * Sends the request to the back end, and returns the new state of the payment. If there was no response, returns
   * `undefined` and sends the request again later.
   */
  private async send(
    run: MerchantRun,
    prepared: PaymentRecord<Request, Answer>,
    isTapped = false,
  ): Promise<PaymentRecord<Request, Answer> | undefined> {
    const record =
      prepared.state === 'sent' ? prepared : await this.write(run, prepared, { type: 'sending' });
    if (!record) return undefined;
    await run.throwIfOver();
    const progress = this.show(record, this.progressOf(record.id)?.pause ? 'waiting' : 'sending');
    progress.isTapped ||= isTapped;
    const outcome = await this.call(progress, false, (stop) => this.operations.send(record, stop));
    const after = outcome && (await this.write(run, record, outcome));
    // Continue with the next step at once if the response has changed the payment's record. Otherwise, send the same
    // request again later. For example, if the back end refuses a sale after the customer has left with the products,
    // the sale can't be cancelled any more. The record then stays "sent", and the sale is sent again.
    if (after && (after.state !== 'sent' || after.isLeft !== record.isLeft)) {
      progress.pause?.cancel();
      progress.pause = undefined;
      this.sendAllAgain();
      return after;
    }
    if (this.isOpen(record)) this.sendLater(record);
    return undefined;
  }

  /**
   * Returns whether the payment is still open. The result is false if the payment was settled or the user has signed
   * out.
   */
  private isOpen({ id }: PaymentRecord): boolean {
    return this.payments().has(id);
  }

  private async call<Result>(
    progress: PaymentProgress,
    isCharge: boolean,
    work: (stop: AbortSignal) => Promise<Result>,
  ): Promise<Result> {
    const stop = new AbortController();
    progress.call = { isCharge, stop };
    try {
      return await work(stop.signal);
    } finally {
      progress.call = undefined;
    }
  }

  private sendLater(record: PaymentRecord<Request, Answer>): void {
    this.showWaiting(record).schedule(() => void this.sendAgain(record.id));
  }

  private sendAtOnce(record: PaymentRecord<Request, Answer>): void {
    this.showWaiting(record);
    void this.sendAgain(record.id);
  }

  private showWaiting(record: PaymentRecord<Request, Answer>): RetryDelay {
    return (this.show(record, 'waiting').pause ??= new RetryDelay(FIRST_PAUSE_MS, MAX_PAUSE_MS));
  }

  private async sendAgain(id: string): Promise<void> {
    const progress = this.progressOf(id);
    if (!progress) return;
    progress.pause?.cancel();
    try {
      await this.withLock(async (run) => {
        const known = await readRecord<Request, Answer>(run.database, this.kind, id);
        if (!known) this.forget(id);
        else if (this.waitingCashiers > 0) this.sendLater(known);
        else await this.runSteps(run, known, { isTapped: this.progressOf(id)?.isTapped, inBackground: true });
      });
    } catch (error) {
      const record = this.payments().get(id)?.record;
      if (record && !(error instanceof MerchantLeftError)) {
        console.error('A payment could not be continued. The app will try again.', error);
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

  /**
   * Runs `work`, for which a cashier is waiting. Requests for earlier customers are interrupted first and sent again
   * later, so that the cashier doesn't have to wait for them.
   */
  private async withPriority(work: (run: MerchantRun) => Promise<void>, id: string): Promise<void> {
    this.waitingCashiers++;
    for (const { progress } of this.payments().values())
      if (progress.call?.isCharge === false) progress.call.stop.abort();
    try {
      await this.withLock(work);
    } catch (error) {
      if (this.payments().has(id)) await this.showWritten(id);
      throw error;
    } finally {
      this.waitingCashiers--;
    }
  }

  /**
   * After an error, shows the payment in the state that is stored on the device. This can be an earlier state, for
   * example if the device had no room to store the terminal's answer.
   */
  private async showWritten(id: string): Promise<void> {
    const { database } = await this.runs.begin();
    const record = await readRecord<Request, Answer>(database, this.kind, id);
    if (!record) this.forget(id);
    else if (record.state === 'sent') this.sendLater(record);
    else this.show(record);
  }

  private async withLock(work: (run: MerchantRun) => Promise<void>): Promise<void> {
    const run = await this.runs.begin();
    await run.runExclusively(`payment/${this.kind}`, () => work(run));
  }

  private show(
    record: PaymentRecord<Request, Answer>,
    activity: OpenPayment<Request, Answer>['activity'] = 'idle',
  ): PaymentProgress {
    const progress = this.progressOf(record.id) ?? { isTapped: false };
    this.payments.update((payments) => new Map(payments).set(record.id, { record, activity, progress }));
    this.operations.changed?.(record.id);
    return progress;
  }

  private forget(id: string): void {
    this.progressOf(id)?.pause?.cancel();
    this.payments.update((payments) => new Map([...payments].filter(([known]) => known !== id)));
    this.operations.changed?.(id);
  }
}
