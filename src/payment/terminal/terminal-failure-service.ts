import { inject, Service } from '@angular/core';
import { ApiService } from '../../core/back-end/api-service';
import { MessageService } from '../../core/messages/message-service';
import type { MerchantRecord } from '../../core/session/merchant-record';
import { TerminalError } from '../../core/terminal/terminal-error';
import { injectText } from '../../core/text/inject-text';
import { CrashReports } from '../../platform/clouds/crash-reports';
import { failureMessage, failureReport, type TerminalAction } from './terminal-failures';

/** Tells the user and the support team what went wrong with a card terminal. */
@Service()
export class TerminalFailureService {
  private readonly api = inject(ApiService);
  private readonly crashReports = inject(CrashReports);
  private readonly messages = inject(MessageService);
  private readonly text = injectText();

  /**
   * Tells the user that an action on the card terminal has failed. If `merchant` is given, also reports the failure to
   * the support team.
   */
  async tell(action: TerminalAction, error: unknown, merchant?: MerchantRecord): Promise<void> {
    console.warn(`The card terminal action "${action}" failed.`, error);
    if (!(error instanceof TerminalError)) {
      await this.messages.failure();
      return;
    }
    const report = merchant && failureReport(action, error, merchant);
    if (report) this.report(report, error);
    const message = failureMessage(action, error);
    if (!message) return;
    const text = this.text(message.text);
    await (message.isError ? this.messages.error(text) : this.messages.warning(text));
  }

  private report(text: string, { step }: TerminalError): void {
    this.api
      .addVelmoPaySlackLogs(text)
      .catch((error: unknown) => console.warn('The report could not be sent to the support team.', error));
    if (step !== 'stored') this.crashReports.record(new Error(text));
  }
}
