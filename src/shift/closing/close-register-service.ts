import { inject, Service } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { InactiveTabService } from '../../registers/selling-session/inactive-tab-service';
import { RegisterStatus } from '../../core/app-enums';
import { CommonService } from '../../core/common-service';
import { answerOf } from '../../core/http/answer-of';
import { PaymentUnderWay } from '../../core/session/payment-under-way';
import { injectText } from '../../core/text/inject-text';
import { DebitPaymentService } from '../../invoices/debit/debit-payment-service';
import { ReturnPaymentService } from '../../invoices/returns/payment/return-payment-service';
import { MerchantRuns } from '../../offline/merchant-run';
import { SalePaymentService } from '../../payment/sale-payment-service';
import { RegisterService } from '../../registers/register-service';
import type { Register, RegisterCloseRequest, RegisterReport } from '../../registers/register-types';
import { SaleCartService } from '../../sale/cart/sale-cart-service';
import { RegisterReportPrinter } from './register-report-printer';

const MESSAGE_MS = 5_000;

/** The steps off a register at the end of its shift. */
@Service()
export class CloseRegisterService {
  private readonly navigation = inject(NavController);
  private readonly text = injectText();
  private readonly common = inject(CommonService);
  private readonly session = inject(InactiveTabService);
  private readonly payment = inject(PaymentUnderWay);
  private readonly runs = inject(MerchantRuns);
  private readonly registers = inject(RegisterService);
  private readonly cart = inject(SaleCartService);
  private readonly sales = inject(SalePaymentService);
  private readonly debts = inject(DebitPaymentService);
  private readonly returns = inject(ReturnPaymentService);
  private readonly printer = inject(RegisterReportPrinter);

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
