import { inject, Service } from '@angular/core';
import { MessageService } from '../../core/messages/message-service';
import { injectText } from '../../core/text/inject-text';
import { type PaintedPage, PagePainter } from '../../platform/printers/page-painter';
import type { PrintJob } from '../print-plan';
import { PrintQueue } from './print-queue';
import { untilStandstill } from './standstill';

const LIMIT_MS = 15_000;

/** Pages and their pictures, each written and drawn once for all its copies and printers. */
@Service()
export class DrawnPages {
  private readonly painter = inject(PagePainter);
  private readonly queue = inject(PrintQueue);
  private readonly messages = inject(MessageService);
  private readonly text = injectText();

  private readonly pages = new WeakMap<PrintJob, Promise<string>>();
  private readonly pictures = new WeakMap<PrintJob, Promise<PaintedPage | undefined>>();

  pageOf(job: PrintJob): Promise<string> {
    const page = this.pages.get(job) ?? job.page();
    this.pages.set(job, page);
    return page;
  }

  /** Nothing for a page that can't be drawn: the user is told to choose a printer for it. */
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
    try {
      const page = await this.pageOf(job);
      return await this.queue.add('painter', () => untilStandstill(LIMIT_MS, () => this.painter.paint(page)));
    } catch (error) {
      console.error('A page can’t be drawn.', error);
      const text = 'This receipt can’t be sent to its printer. Choose a printer in the print dialog.';
      void this.messages.error(this.text(text));
      return undefined;
    }
  }
}
