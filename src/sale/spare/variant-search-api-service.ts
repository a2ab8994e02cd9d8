import { HttpClient } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import type { Observable } from 'rxjs';
import { TaxationType } from '../../core/app-constants';
import { address } from '../../core/http/address';
import type { ProductVariant } from '../../products/variant-types';
import type { VariantQuery } from '../look-ups/dashboard-service';

/**
 * Searches for variants in the back end. Requests prices and costs without tax, because the calculation of the cart
 * needs them in this form.
 * @deprecated This app doesn't use it. Kept for other apps that share this code.
 */
@Service()
export class VariantSearchApiService {
  private readonly http = inject(HttpClient);

  searchVariantsForSpecificLocation(
    locationId: number,
    { query, offset, limit }: VariantQuery,
  ): Observable<ProductVariant[]> {
    const taxMode = TaxationType.EXCLUSIVE;
    return this.http.get<ProductVariant[]>(
      address`/api/pos/locations/${locationId}/variants?taxMode=${taxMode}&query=${query}&offset=${offset}&limit=${limit}`,
    );
  }
}
