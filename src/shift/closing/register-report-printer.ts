import { inject, Service } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { fetchAhead } from '../../core/timing/fetch-ahead';
import { MessageService } from '../../core/messages/message-service';
import { TextDirection } from '../../core/text/text-direction';
import { injectText } from '../../core/text/inject-text';
import { PrintService } from '../../printing/print-service';
import type { RegisterReport } from '../../registers/register-types';
import type { RegisterReportLabels } from './register-report-document';

const loadDocument = fetchAhead(() => import('./register-report-document'));

/** Prints what a shift came to, in the language of the screen. */
@Service()
export class RegisterReportPrinter {
  private readonly printing = inject(PrintService);
  private readonly messages = inject(MessageService);
  private readonly translate = inject(TranslateService);
  private readonly text = injectText();
  private readonly direction = inject(TextDirection);

  /** Nobody waits for it, and it never fails: the register is closed whatever a printer does. */
  print(report: RegisterReport): void {
    this.putOnPaper(report).catch((error: unknown) => {
      console.error('The report of a register can’t be printed.', error);
      void this.messages.error(this.text('The report can’t be printed.'));
    });
  }

  private async putOnPaper(report: RegisterReport): Promise<void> {
    const { registerReportDocument } = await loadDocument();
    const labels: RegisterReportLabels = {
      ...(this.translate.instant('registerReport') as RegisterReportLabels),
      terminal: this.text('Terminal'),
    };
    const language = this.direction.current.value === 'ltr' ? 'en' : 'ar';
    await this.printing.print(registerReportDocument(report, labels, language));
  }
}
