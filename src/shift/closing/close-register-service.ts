import { inject, Service } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { InactiveTabService } from '../../registers/selling-session/inactive-tab-service';
import { RegisterStatus } from '../../core/app-enums';
import { CommonService } from '../../core/common-service';
import { answerOf, SIDE_ANSWER_LIMIT_MS } from '../../core/http/answer-of';
import { AlertService } from '../../core/messages/alert-service';
import { PaymentUnderWay } from '../../core/session/payment-under-way';
import { injectText } from '../../core/text/inject-text';
import { DebitPaymentService } from '../../invoices/debit/debit-payment-service';
import { ReturnPaymentService } from '../../invoices/returns/payment/return-payment-service';
import { MerchantRuns } from '../../offline/merchant-run';
import { SalePaymentService } from '../../payment/sale-payment-service';
import { RegisterReportsService } from '../../registers/register-reports-service';
import { RegisterService } from '../../registers/register-service';
import { registerSums } from '../../registers/register-sums';
import type {
  Register,
  RegisterCloseRequest,
  RegisterClosingLog,
  RegisterReport,
} from '../../registers/register-types';
import { SaleCartService } from '../../sale/cart/sale-cart-service';
import { RegisterReportPrinter } from './register-report-printer';

const MESSAGE_MS = 5_000;

/** The steps off a register at the end of its shift. */
@Service()
export class CloseRegisterService {
  private readonly navigation = inject(NavController);
  private readonly text = injectText();
  private readonly common = inject(CommonService);
  private readonly alerts = inject(AlertService);
  private readonly session = inject(InactiveTabService);
  private readonly payment = inject(PaymentUnderWay);
  private readonly runs = inject(MerchantRuns);
  private readonly registers = inject(RegisterService);
  private readonly reports = inject(RegisterReportsService);
  private readonly cart = inject(SaleCartService);
  private readonly sales = inject(SalePaymentService);
  private readonly debts = inject(DebitPaymentService);
  private readonly returns = inject(ReturnPaymentService);
  private readonly printer = inject(RegisterReportPrinter);

  /** Asks before a shift ends with money in the register that the cashier hasn't counted. */
  async mayClose(register: Register, closingLogs: readonly RegisterClosingLog[]): Promise<boolean> {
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

  /** Fails while the register is still open. */
  async close(register: Register, request: RegisterCloseRequest): Promise<void> {
    const letOthersGoOn = this.payment.begin();
    try {
      const run = await this.runs.begin();
      await Promise.all([this.sales.leaveAll(), this.sendMoneyOfEarlierSales()]);
      const report = await this.endShift(register, request);
      // Before anything else can happen: the till can't ask for it again.
      const note = report && (await this.printer.note(report, run.database));
      await run.throwIfOver();

      // Another till may want the terminal.
      void this.common.disconnectTerminal();
      this.session.leaveRegister();
      this.cart.beginAnew();
      await this.navigation.navigateRoot('/select-location-register', { replaceUrl: true });
      await this.tellClosed(register, report);
      // A print dialog stops everything else.
      if (note) this.printer.print(note, run.database);
    } finally {
      letOthersGoOn();
    }
  }

  /** Also true while the back end doesn't say: one question too many costs less than an uncounted register. */
  private async isMoneyExpected(
    { id, stockLocationId }: Register,
    closingLogs: readonly RegisterClosingLog[],
  ): Promise<boolean> {
    // "Back" would leave the page, and the question would appear above another one.
    const letOthersGoOn = this.payment.begin();
    try {
      const reports = this.reports.getRegisterReports(stockLocationId);
      const registers = registerSums(await answerOf(reports, SIDE_ANSWER_LIMIT_MS));
      const sums = registers.find((register) => register.id === id)?.sums;
      const toCount = closingLogs.map(({ paymentMethodId }) => paymentMethodId);
      return sums?.some((method) => method.sum > 0 && toCount.includes(method.id)) ?? true;
    } catch (error) {
      console.warn('The till doesn’t know how much money the register should hold.', error);
      return true;
    } finally {
      letOthersGoOn();
    }
  }

  /** Sales have a queue; debts and returns are refused once their register is closed. */
  private async sendMoneyOfEarlierSales(): Promise<void> {
    try {
      await answerOf(Promise.all([this.debts.sendNow(), this.returns.sendNow()]));
    } catch (error) {
      console.error(
        'A debt or a return may still be without an answer; the register closes all the same.',
        error,
      );
    }
  }

  /**
   * Gives the report of the shift; nothing when the register is closed and its report got lost. Asked twice, the
   * back end answers with the same report.
   */
  private async endShift(
    register: Register,
    request: RegisterCloseRequest,
  ): Promise<RegisterReport | undefined> {
    const close = () => answerOf(this.registers.closeRegister(register.id, request));
    const read = () => answerOf(this.registers.findRegister(register.id));
    // Closed and opened again on another device meanwhile: what was counted here ends no shift but its own.
    if (isInAnotherShift(await read(), register)) return undefined;
    try {
      return await close().catch(close);
    } catch (error) {
      const now = await read();
      if (now?.status === RegisterStatus.OPENED && !isInAnotherShift(now, register)) throw error;
      return undefined;
    }
  }

  private tellClosed({ name }: Register, report: RegisterReport | undefined): Promise<void> {
    const closed = `${name} ${this.text('Closed Successfully')}`;
    return report
      ? this.common.normalMessage(closed)
      : this.common.warningMessage(
          `${closed}. ${this.text('The register report could not be loaded')}`,
          MESSAGE_MS,
        );
  }
}

function isInAnotherShift(now: Register | undefined, { shiftId }: Register): boolean {
  return now?.status === RegisterStatus.OPENED && now.shiftId !== shiftId;
}
