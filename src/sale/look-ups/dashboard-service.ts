import { HttpClient } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import { map, type Observable } from 'rxjs';
import { address } from '../../core/http/address';
import type { CatalogProduct, ProductVariant } from '../../products/variant-types';

export interface VariantQuery {
  /** The text that the cashier typed or scanned. */
  readonly query: string;
  readonly limit: number;
  readonly offset: number;
}

export interface VariantSearch extends VariantQuery {
  /** The ID of the stock location where the variant is to be sold. */
  readonly location: number;
}

/** Looks up products in the back end for the sell pages. */
@Service()
export class DashboardService {
  private readonly http = inject(HttpClient);

  getProductById(id: number): Observable<CatalogProduct> {
    return this.http.get<CatalogProduct>(address`/api/products/${id}`);
  }

  /**
   * Returns the variant with exactly this SKU, or `null` if there is none.
   * @deprecated This app doesn't use it. Kept for other apps that share this code.
   */
  getVariantBySku(sku: string): Observable<ProductVariant | null> {
    return this.http
      .get<ProductVariant | null>(address`/api/variants/variant?sku=${sku}`)
      .pipe(map((variant) => (variant?.sku === sku ? variant : null)));
  }

  getAllSearchProducts({ location, query, limit, offset }: VariantSearch): Observable<ProductVariant[]> {
    return this.http.get<ProductVariant[]>(
      address`/api/pos/locations/${location}/variants?query=${query}&limit=${limit}&offset=${offset}`,
    );
  }
}
