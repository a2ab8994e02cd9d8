import { inject, Service } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { MessageService } from '../../core/messages/message-service';
import { injectText } from '../../core/text/inject-text';
import { TextDirection } from '../../core/text/text-direction';
import { fetchAhead } from '../../core/timing/fetch-ahead';
import type { LocalDatabase } from '../../offline/database/local-database';
import { PrintService } from '../../printing/print-service';
import { OrdersToPrint } from '../../receipts/orders-to-print';
import { type ReportNote, rowOf } from '../../receipts/print-notes';
import type { RegisterReport } from '../../registers/register-types';
import type { RegisterReportLabels } from './register-report-document';

const loadDocument = fetchAhead(() => import('./register-report-document'));

/** When a register is closed, prints a report of the shift's sales and payments in the language of the app. */
@Service()
export class RegisterReportPrinter {
  private readonly printing = inject(PrintService);
  private readonly orders = inject(OrdersToPrint);
  private readonly messages = inject(MessageService);
  private readonly translate = inject(TranslateService);
  private readonly text = injectText();
  private readonly direction = inject(TextDirection);

  /**
   * Creates a printable page from the report and stores the page on the device until it is printed. If the page can't
   * be created, shows an error message and returns `undefined`. Never rejects, because the caller still has to
   * disconnect this device from the closed register.
   */
  async storeReport(report: RegisterReport, { config }: LocalDatabase): Promise<ReportNote | undefined> {
    try {
      const note = { notedAt: Date.now(), report: await this.write(report) };
      await config
        .put(rowOf(note))
        .catch((error: unknown) => console.error('The register report could not be stored.', error));
      return note;
    } catch (error) {
      this.showError(error);
      return undefined;
    }
  }

  /** Prints the report in the background. If printing fails, the user sees an error message. */
  print(note: ReportNote, database: LocalDatabase): void {
    const page = this.printing.singlePage(note.report.page);
    this.orders
      .printOnce(database, note, (order) => this.printing.printOrder(page, order))
      .catch((error: unknown) => this.showError(error));
  }

  private async write(report: RegisterReport): Promise<ReportNote['report']> {
    const { registerReportDocument } = await loadDocument();
    const labels: RegisterReportLabels = {
      ...(this.translate.instant('registerReport') as RegisterReportLabels),
      terminal: this.text('Terminal'),
    };
    const paymentMethods = report.paymentMethods?.map((method) => ({
      ...method,
      name: method.name && this.text(method.name),
    }));
    const language = this.direction.current.value === 'ltr' ? 'en' : 'ar';
    return {
      id: crypto.randomUUID(),
      title: [labels.theRegisterReport, report.register?.name ?? ''].join(' ').trim(),
      page: registerReportDocument({ ...report, paymentMethods }, labels, language),
    };
  }

  private showError(error: unknown): void {
    console.error('The register report could not be printed.', error);
    void this.messages.error(this.text('The report can’t be printed.'));
  }
}
