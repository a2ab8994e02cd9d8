import { inject, Service } from '@angular/core';
import { MessageService } from '../../core/messages/message-service';
import { injectText } from '../../core/text/inject-text';
import { type RenderedPage, PageRenderer } from '../../platform/printers/page-renderer';
import type { PrintJob } from '../print-plan';
import { PrintQueue } from './print-queue';
import { withStallTimeout } from './standstill';

const LIMIT_MS = 15_000;

/**
 * Caches the HTML page of each print job, and also a picture of the page for printers that can only print pictures. So
 * the page and the picture are created only once, even for several copies or several printers.
 */
@Service()
export class DrawnPages {
  private readonly renderer = inject(PageRenderer);
  private readonly queue = inject(PrintQueue);
  private readonly messages = inject(MessageService);
  private readonly text = injectText();

  private readonly pages = new WeakMap<PrintJob, Promise<string>>();
  private readonly pictures = new WeakMap<PrintJob, Promise<RenderedPage | undefined>>();

  pageOf(job: PrintJob): Promise<string> {
    const page = this.pages.get(job) ?? job.page();
    this.pages.set(job, page);
    return page;
  }

  /**
   * Returns the page of a print job as a picture. If the page can't be converted into a picture, shows an error message
   * and returns `undefined`. The caller then opens the print dialog for the page.
   */
  pictureOf(job: PrintJob): Promise<RenderedPage | undefined> {
    const picture = this.pictures.get(job) ?? this.draw(job);
    this.pictures.set(job, picture);
    return picture;
  }

  /**
   * Frees the memory of a print job that may have to wait for a long time, because its printer has failed. The page and
   * the picture are created again when the job is printed.
   */
  forget(job: PrintJob): void {
    this.pages.delete(job);
    this.pictures.delete(job);
  }

  private async draw(job: PrintJob): Promise<RenderedPage | undefined> {
    try {
      const page = await this.pageOf(job);
      return await this.queue.add('painter', () =>
        withStallTimeout(LIMIT_MS, () => this.renderer.render(page)),
      );
    } catch (error) {
      console.error('A document could not be converted into a picture for its printer.', error);
      const text = 'This receipt can’t be sent to its printer. Choose a printer in the print dialog.';
      void this.messages.error(this.text(text));
      return undefined;
    }
  }
}
