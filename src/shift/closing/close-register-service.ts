import { inject, Service } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { RegisterStatus } from '../../core/app-enums';
import { answerOf, OPTIONAL_ANSWER_LIMIT_MS } from '../../core/http/answer-of';
import { AlertService } from '../../core/messages/alert-service';
import { MessageService } from '../../core/messages/message-service';
import { PaymentUnderWay } from '../../core/session/payment-under-way';
import { SignedInUser } from '../../core/session/signed-in-user';
import { StorageService } from '../../core/storage/storage-service';
import { TerminalBinding } from '../../core/terminal/terminal-binding';
import { injectText } from '../../core/text/inject-text';
import { DebitPaymentService } from '../../invoices/debit/debit-payment-service';
import { ReturnPaymentService } from '../../invoices/returns/payment/return-payment-service';
import type { LocalDatabase } from '../../offline/database/local-database';
import { MerchantRuns } from '../../offline/merchant-run';
import { SalePaymentService } from '../../payment/sale-payment-service';
import { RegisterReportsService } from '../../registers/register-reports-service';
import { RegisterService } from '../../registers/register-service';
import { type RegisterSums, registerSums } from '../../registers/register-sums';
import type {
  Register,
  RegisterCloseRequest,
  RegisterClosingLog,
  RegisterReport,
} from '../../registers/register-types';
import { sellPageUrl } from '../../registers/sell-page-url';
import { InactiveTabService } from '../../registers/selling-session/inactive-tab-service';
import { SaleCartService } from '../../sale/cart/sale-cart-service';
import { CLOSING, SHIFT_CHANGE } from '../shift-change';
import { RegisterReportPrinter } from './register-report-printer';

const MESSAGE_MS = 5_000;

/** The closing of a register, as the device stores it until the report of the shift has arrived. */
interface StoredClosing {
  readonly register: Pick<Register, 'id' | 'shiftId'>;
  readonly request: RegisterCloseRequest;
  /**
   * When the shift was opened. The back end removes the shift's ID from a closed register, so this time identifies the
   * shift afterwards. `undefined` if the time couldn't be loaded. The app then recognises the shift's report only by the
   * counted amounts.
   */
  readonly openedAt?: string;
}

@Service()
export class CloseRegisterService {
  private readonly navigation = inject(NavController);
  private readonly text = injectText();
  private readonly terminalBinding = inject(TerminalBinding);
  private readonly messages = inject(MessageService);
  private readonly alerts = inject(AlertService);
  private readonly session = inject(InactiveTabService);
  private readonly payment = inject(PaymentUnderWay);
  private readonly user = inject(SignedInUser);
  private readonly storage = inject(StorageService);
  private readonly runs = inject(MerchantRuns);
  private readonly registers = inject(RegisterService);
  private readonly reports = inject(RegisterReportsService);
  private readonly cart = inject(SaleCartService);
  private readonly sales = inject(SalePaymentService);
  private readonly debts = inject(DebitPaymentService);
  private readonly returns = inject(ReturnPaymentService);
  private readonly printer = inject(RegisterReportPrinter);

  /**
   * Asks the cashier for confirmation if the register should contain money, but no amount has been entered. Returns
   * `false` if the cashier cancels, otherwise `true`.
   */
  async confirmClosing(register: Register, closingLogs: readonly RegisterClosingLog[]): Promise<boolean> {
    const isCounted = closingLogs.some(({ amount }) => Number(amount) > 0);
    if (isCounted || !(await this.isMoneyExpected(register, closingLogs))) return true;
    const role = await this.alerts.ask({
      header: this.text('No amount entered'),
      message: this.text('There should be money in this register. Close it without counting?'),
      buttons: [
        { text: this.text('Cancel'), role: 'cancel', cssClass: 'secondary', id: 'cancel-button' },
        { text: this.text('Close anyway'), role: 'close', id: 'close-uncounted' },
      ],
    });
    return role === 'close';
  }

  /**
   * Closes the register, prints the report of its shift and opens the page for choosing a register. Rejects if the
   * register couldn't be closed, or if the user has signed out in the meantime.
   */
  async close(register: Register, request: RegisterCloseRequest): Promise<void> {
    if (this.session.getRegisterByID() === null) {
      // Another tab has closed the register and printed the report. Let the session service tell the cashier.
      this.session.checkInactiveStatus();
      return;
    }
    const endBlocking = this.payment.begin();
    try {
      const run = await this.runs.begin();
      const [now, openedAt] = await Promise.all([
        answerOf(this.registers.findRegister(register.id)),
        this.findOpeningTime(register).catch((error: unknown) => {
          console.warn('The time when the shift was opened could not be loaded.', error);
          return undefined;
        }),
        this.sales.queueOpenSales(),
        this.sendUnansweredPayments(),
      ]);
      const isReopened = isInAnotherShift(now, register);
      if (isReopened || now?.status !== RegisterStatus.OPENED) {
        // The shift is already over. Another tab or device has ended it and printed the report. Or this device has ended
        // it, but got no answer: `printMissedReport` then prints the report. Keep the cart, because the cart may belong
        // to the new shift.
        if (isReopened) await this.openNewShift(register);
        this.session.checkInactiveStatus();
        return;
      }
      const closing: StoredClosing = {
        register: { id: register.id, shiftId: register.shiftId },
        request,
        openedAt,
      };
      const { report, note } = await run.runExclusively(SHIFT_CHANGE, () =>
        this.endAndStoreReport(closing, run.database),
      );
      await run.throwIfOver();

      // Disconnect this device from the card terminal, so that another device can use the terminal.
      void this.terminalBinding.release();
      this.session.leaveRegister();
      this.cart.startEmptyCart();
      await this.navigation.navigateRoot('/select-location-register', { replaceUrl: true });
      await this.showClosedMessage(register, report);
      // Print last, because the browser's print dialog blocks the app.
      if (note) this.printer.print(note, run.database);
    } finally {
      endBlocking();
    }
  }

  /**
   * Prints the report of a shift if the app was restarted, or lost the network, before the report arrived. Call this
   * method when the back end can be reached again. If the shift is still open, the closing has failed, and the cashier
   * has to count the money again.
   */
  async printMissedReport(register: Register): Promise<void> {
    const run = await this.runs.begin();
    const { id: userId } = await this.user.get();
    // If this or another tab is closing a register right now, wait until that tab has the report.
    const ended = await run.runExclusively(SHIFT_CHANGE, async () => {
      const closing = (await run.database.config.get(CLOSING))?.value as StoredClosing | undefined;
      // The back end sends the report only to the user who has closed the register.
      if (closing?.register.id !== register.id || closing.request.userId !== userId) return undefined;
      const outcome = await this.outcomeOf(closing);
      if (outcome === 'closed') {
        const report = await this.endShift(closing, run.database);
        if (!report || !isCountedElsewhere(report, closing.request))
          return this.storeReport(report, run.database);
      }
      await deleteClosing(run.database);
      if (outcome === 'report lost') {
        const problem = this.text('The register report could not be loaded');
        void this.messages.warning(`${register.name}: ${problem}`, MESSAGE_MS);
      }
      return undefined;
    });
    if (!ended) return;
    await run.throwIfOver();
    await this.showClosedMessage(register, ended.report);
    if (ended.note) this.printer.print(ended.note, run.database);
  }

  /**
   * Returns what has happened to a closing whose answer never arrived:
   * - "closed": The register is closed, and the back end can still send the report of this shift.
   * - "failed": The shift went on. If it is over by now, another device has ended it and printed its report.
   * - "report lost": The back end no longer sends the report, because the register has begun another shift.
   */
  private async outcomeOf(closing: StoredClosing): Promise<'closed' | 'failed' | 'report lost'> {
    const { register, openedAt } = closing;
    const now = await answerOf(this.registers.findRegister(register.id));
    if (now?.status === RegisterStatus.OPENED)
      return isInAnotherShift(now, register) ? 'report lost' : 'failed';
    const isSameShift = now && (openedAt === undefined || (await this.findOpeningTime(now)) === openedAt);
    return isSameShift ? 'closed' : 'report lost';
  }

  /** Returns when the latest shift of the register was opened, even if the register is closed by now. */
  private async findOpeningTime(register: Register): Promise<string | undefined> {
    return (await this.findSums(register))?.openedAt ?? undefined;
  }

  private async findSums({ id, stockLocationId }: Register): Promise<RegisterSums | undefined> {
    const reports = this.reports.getRegisterReports(stockLocationId);
    return registerSums(await answerOf(reports, OPTIONAL_ANSWER_LIMIT_MS)).find((sums) => sums.id === id);
  }

  /**
   * Whether the register should contain money, so that the cashier has to count it before closing. Also returns `true`
   * if the back end doesn't answer: an unnecessary reminder to count the money is better than a register that is closed
   * without a count.
   */
  private async isMoneyExpected(
    register: Register,
    closingLogs: readonly RegisterClosingLog[],
  ): Promise<boolean> {
    // Block the device's back button while the expected amounts are loading. Otherwise, the user could go to another
    // page, and the dialog that asks for confirmation would open there.
    const endBlocking = this.payment.begin();
    try {
      const toCount = closingLogs.map(({ paymentMethodId }) => paymentMethodId);
      const log = await this.findSums(register);
      return log?.sums.some((method) => method.sum > 0 && toCount.includes(method.id)) ?? true;
    } catch (error) {
      console.warn('The amounts that the register should contain could not be loaded.', error);
      return true;
    } finally {
      endBlocking();
    }
  }

  /**
   * Resends refunds and debt payments that the back end hasn't confirmed yet. Call this before closing the register,
   * because the back end refuses refunds and debt payments for a closed register. Unconfirmed sales aren't resent here,
   * because they are in the queue for offline sales.
   */
  private async sendUnansweredPayments(): Promise<void> {
    try {
      await answerOf(Promise.all([this.debts.sendNow(), this.returns.sendNow()]));
    } catch (error) {
      console.error('Some debt payments or returns could not be sent before the register closes.', error);
    }
  }

  /**
   * Closes the register in the back end, and stores the report of the shift on the device until the report is printed.
   */
  private async endAndStoreReport(closing: StoredClosing, database: LocalDatabase) {
    return this.storeReport(await this.endShift(closing, database), database);
  }

  private async storeReport(report: RegisterReport | undefined, database: LocalDatabase) {
    const note = report && (await this.printer.storeReport(report, database));
    await deleteClosing(database);
    return { report, note };
  }

  /**
   * Closes the register in the back end and returns the report of the shift. Returns `undefined` if the register is
   * closed but the report couldn't be loaded. If the request fails, sends it a second time. This is safe, because the
   * back end answers a repeated request with the report of the shift that has just ended.
   */
  private async endShift(
    closing: StoredClosing,
    database: LocalDatabase,
  ): Promise<RegisterReport | undefined> {
    const { register, request } = closing;
    const close = () => answerOf(this.registers.closeRegister(register.id, request));
    const read = () => answerOf(this.registers.findRegister(register.id));
    // Another device may have closed this register and started a new shift in the meantime. Don't close that shift with
    // the amounts counted for the old one. This is checked again before a retry.
    const isReopened = async () => isInAnotherShift(await read(), register);
    if (await isReopened()) return undefined;
    await database.config.put({ key: CLOSING, value: closing }).catch((error: unknown) => {
      console.error('The closing could not be stored. A restart would lose the shift’s report.', error);
    });
    try {
      return await close().catch(async () => ((await isReopened()) ? undefined : close()));
    } catch (error) {
      const now = await read();
      if (now?.status !== RegisterStatus.OPENED || isInAnotherShift(now, register)) return undefined;
      // The shift goes on. If another device ends the shift later, that device prints the report.
      await deleteClosing(database);
      throw error;
    }
  }

  private async openNewShift({ name }: Register): Promise<void> {
    await this.navigation.navigateRoot(sellPageUrl(this.storage), { replaceUrl: true });
    const text = this.text('{{register}} was already closed and opened again.', { register: name });
    void this.messages.warning(text, MESSAGE_MS);
  }

  private showClosedMessage({ name }: Register, report: RegisterReport | undefined): Promise<void> {
    const closed = `${name} ${this.text('Closed Successfully')}`;
    return report
      ? this.messages.normal(closed)
      : this.messages.warning(
          `${closed}. ${this.text('The register report could not be loaded')}`,
          MESSAGE_MS,
        );
  }
}

async function deleteClosing({ config }: LocalDatabase): Promise<void> {
  await config.delete(CLOSING).catch((error: unknown) => {
    console.error('The closing could not be deleted. The shift’s report may be printed again.', error);
  });
}

function isInAnotherShift(now: Register | undefined, { shiftId }: Pick<Register, 'shiftId'>): boolean {
  return now?.status === RegisterStatus.OPENED && now.shiftId !== shiftId;
}

/**
 * Whether another device has closed the register and printed the report. The report then has other amounts than the
 * cashier counted on this device. Ignores differences below 0.01 SAR, because the back end may round the amounts.
 */
function isCountedElsewhere(
  { paymentMethods = [] }: RegisterReport,
  { closingLogs }: RegisterCloseRequest,
): boolean {
  return closingLogs.some(({ paymentMethodId, amount }) => {
    const counted = paymentMethods.find(({ id }) => id === paymentMethodId)?.counted;
    return Math.abs(Number(counted) - Number(amount)) >= 0.01;
  });
}
