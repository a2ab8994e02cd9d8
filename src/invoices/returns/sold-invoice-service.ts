import { inject, Service } from '@angular/core';
import { InvoiceHttpService } from '../invoice-http-service';
import { ApiFamily } from '../../core/session/api-family';
import { answerOf } from '../../core/http/answer-of';
import type { SoldInvoice } from './refund/sold-invoice';

/** Loads a sale together with its returns, from the API family of the signed-in user. */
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
