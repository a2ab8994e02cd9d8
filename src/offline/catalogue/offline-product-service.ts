import { HttpClient } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import type { Observable } from 'rxjs';
import { inBackground } from '../../core/http/back-end-request';
import { withRequestTime, type DatedAnswer } from './dated-answer';

const asItCame = () =>
  ({ observe: 'response', responseType: 'arraybuffer', context: inBackground() }) as const;

/**
 * Loads the products and promotions that the device needs for selling offline. The responses can be large, so they are
 * returned as bytes, and a worker parses them in the background.
 */
@Service()
export class OfflineProductService {
  private readonly http = inject(HttpClient);

  getOfflineProductVariants(nextToken?: string): Observable<DatedAnswer> {
    return withRequestTime(this.http.post('/api/pos-service/products/variants', { nextToken }, asItCame()));
  }

  getOfflineProductVariantsChangeSet(updatedAt: string, nextToken?: string): Observable<DatedAnswer> {
    const body = { updatedAt, nextToken };
    return withRequestTime(this.http.post('/api/pos-service/products/variants/change-set', body, asItCame()));
  }

  /**
   * Requests the promotions that have changed since `updatedAt`. If `updatedAt` isn't given, requests all promotions
   * that haven't ended yet.
   */
  getOfflinePromotionChangeSetV2(stockLocationId: number, updatedAt?: string): Observable<DatedAnswer> {
    const params = { stockLocationId, ...(updatedAt && { updatedAt }) };
    return withRequestTime(this.http.get('/api/marketing/promotions/change-set', { params, ...asItCame() }));
  }
}
