import { inject, Service } from '@angular/core';
import { MessageService } from '../../core/messages/message-service';
import { injectText } from '../../core/text/inject-text';
import { type PaintedPage, PagePainter } from '../../platform/printers/page-painter';
import type { PrintJob } from '../print-plan';
import { PrintQueue } from './print-queue';
import { ScreenOutput } from './screen-output';
import { untilStandstill } from './standstill';

const LIMIT_MS = 15_000;

/** Pages and their pictures, each written and drawn once for all its copies and printers. */
@Service()
export class DrawnPages {
  private readonly painter = inject(PagePainter);
  private readonly queue = inject(PrintQueue);
  private readonly screen = inject(ScreenOutput);
  private readonly messages = inject(MessageService);
  private readonly text = injectText();

  private readonly pages = new WeakMap<PrintJob, Promise<string>>();
  private readonly pictures = new WeakMap<PrintJob, Promise<PaintedPage | undefined>>();

  pageOf(job: PrintJob): Promise<string> {
    const page = this.pages.get(job) ?? job.page();
    this.pages.set(job, page);
    return page;
  }

  /** Nothing for a page that can't be drawn: it is left to the print screen. */
  pictureOf(job: PrintJob): Promise<PaintedPage | undefined> {
    const picture = this.pictures.get(job) ?? this.draw(job);
    this.pictures.set(job, picture);
    return picture;
  }

  /** For a job that lies about for long. */
  forget(job: PrintJob): void {
    this.pages.delete(job);
    this.pictures.delete(job);
  }

  private async draw(job: PrintJob): Promise<PaintedPage | undefined> {
    let page: string | undefined;
    try {
      const written = (page = await this.pageOf(job));
      const work = () => untilStandstill(LIMIT_MS, () => this.painter.paint(written));
      return await this.queue.add('painter', work);
    } catch (error) {
      console.error('A page can’t be drawn.', error);
      await this.leaveToUser(page);
      return undefined;
    }
  }

  private async leaveToUser(page: string | undefined): Promise<void> {
    if (page === undefined) {
      await this.messages.error(this.text('The receipt can’t be printed.'));
      return;
    }
    const text = 'A receipt can’t be drawn for its printer. Choose a printer for it.';
    void this.messages.error(this.text(text));
    await this.screen.open(page).catch((error: unknown) => console.error('Nor can it be shown.', error));
  }
}
