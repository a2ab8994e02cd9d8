import { HttpClient } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import type { Observable } from 'rxjs';
import { address } from '../../core/http/address';
import { inBackground } from '../../core/http/back-end-request';

/**
 * The answer of the back end about a variant. It contains the field `wholesalePrice`, which other answers spell
 * `wholeSalePrice`.
 */
export interface VariantLocationDetails {
  readonly barCode?: string | null;
  readonly categoryName?: string | null;
  readonly brandName?: string | null;
  /** The type of the product. */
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
  /** The ID of the location that comes first in the answer. */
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
      // The cashier may be editing a cart line, so stay on the page even if the back end refuses the sign-in.
      context: inBackground(),
    });
  }
}
