import { inject, Service } from '@angular/core';
import { answerOf } from '../../core/http/answer-of';
import { ApiFamily } from '../../core/session/api-family';
import { InvoiceHttpService } from '../invoice-http-service';
import type { SoldInvoice } from './refund/sold-invoice';

/**
 * Loads a sale together with its returns. The back end's newer API sends both in one response, but the older API needs
 * two requests.
 */
@Service()
export class SoldInvoiceService {
  private readonly invoices = inject(InvoiceHttpService);
  private readonly apiFamily = inject(ApiFamily);

  async find(id: number): Promise<SoldInvoice> {
    if (this.apiFamily.isNewer) {
      const { data } = await answerOf(this.invoices.getSellAndReturnInvoicesByInvoiceId(id));
      return data;
    }
    const [sale, returns] = await Promise.all([
      answerOf(this.invoices.getPosInvoiceById(id)),
      answerOf(this.invoices.getReturnInvoicesBySaleInvoiceId(id)),
    ]);
    return { sale, returns };
  }
}
