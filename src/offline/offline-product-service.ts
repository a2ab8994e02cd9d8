import { HttpClient } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import type { Observable } from 'rxjs';

/**
 * What the back end offers for selling offline. The answers can be large, so they are handed over as
 * they came, for the database worker to read.
 */
@Service()
export class OfflineProductService {
  private readonly http = inject(HttpClient);

  getOfflineProductVariants(nextToken?: string): Observable<ArrayBuffer> {
    return this.http.post(
      '/api/pos-service/products/variants',
      { nextToken },
      { responseType: 'arraybuffer' },
    );
  }

  getOfflineProductVariantsChangeSet(updatedAt: string, nextToken?: string): Observable<ArrayBuffer> {
    const body = { updatedAt, nextToken };
    return this.http.post('/api/pos-service/products/variants/change-set', body, {
      responseType: 'arraybuffer',
    });
  }

  /** Without a time, every promotion that hasn't ended. */
  getOfflinePromotionChangeSetV2(stockLocationId: number, updatedAt?: string): Observable<ArrayBuffer> {
    return this.http.get('/api/marketing/promotions/change-set', {
      params: { stockLocationId, ...(updatedAt && { updatedAt }) },
      responseType: 'arraybuffer',
    });
  }
}
