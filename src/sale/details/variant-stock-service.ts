import { HttpClient } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import type { Observable } from 'rxjs';
import { address } from '../../core/http/address';
import { inBackground } from '../../core/http/back-end-request';

/**
 * The details of a variant, as the back end sends them. In this response, the back end uses the name `wholesalePrice`
 * for the field that is called `wholeSalePrice` everywhere else.
 */
export interface VariantLocationDetails {
  readonly barCode?: string | null;
  readonly categoryName?: string | null;
  readonly brandName?: string | null;
  readonly type?: string | null;
  readonly locations?: readonly VariantLocationStock[];
}

export interface VariantLocationStock {
  /** The ID of the stock location. */
  readonly id: number;
  readonly name?: string | null;
  readonly quantity?: number | null;
  readonly retailPrice?: number | null;
  readonly wholesalePrice?: number | null;
  readonly taxId?: number | null;
}

export interface VariantStockQuery {
  readonly variantId: number;
  /** The ID of the register's location. The response starts with this location, so that the cashier sees it first. */
  readonly locationId: number;
  readonly offset?: number;
  readonly limit?: number;
}

@Service()
export class VariantStockService {
  private readonly http = inject(HttpClient);

  getVariantStockLocation(query: VariantStockQuery): Observable<VariantLocationDetails> {
    const { variantId, locationId, offset = 0, limit = 10 } = query;
    return this.http.get<VariantLocationDetails>(address`/api/pos/variants/${variantId}`, {
      params: { locationId, variantId, offset, limit },
      // If the sign-in has expired, an ordinary request would open the sign-in page, and the cashier could lose unsaved
      // changes to a cart line. A background request just fails.
      context: inBackground(),
    });
  }
}
