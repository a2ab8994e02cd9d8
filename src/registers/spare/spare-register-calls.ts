/*
 * Gives a register service a few extra requests for products, product images and variants, and
 * passes on the categories that `MerchantCategories` holds. The class is abstract, so a subclass
 * inherits the methods and shares its `http` client. The product and variant methods only describe
 * a request: `HttpClient` sends it when somebody subscribes, and sends it again for each further
 * subscription.
 */
import { HttpClient } from '@angular/common/http';
import { inject } from '@angular/core';
import type { Observable } from 'rxjs';
import type { ProductImage } from '../../core/back-end/api-service';
import { address } from '../../core/http/address';
import type { CategoryModel } from '../../products/category-model';
import { MerchantCategories } from '../../products/merchant-categories';
import type { Product } from '../../products/variant-types';
import type { Id } from '../register-types';

/** Requests that the app itself doesn't send. They are part of `RegisterService`, because other code may use them. */
export abstract class SpareRegisterCalls {
  protected readonly http = inject(HttpClient);
  private readonly categories = inject(MerchantCategories);

  getCategories(): Observable<readonly CategoryModel[]> {
    return this.categories.get();
  }

  /**
   * The result is a plain boolean from the moment of the call, so a caller that needs later
   * changes has to ask again.
   */
  categoriesLoaded(): boolean {
    return this.categories.areFetched;
  }

  getCategoriesObs(): Observable<readonly CategoryModel[]> {
    return this.categories.fetched;
  }

  /**
   * `Product` is only a compile-time type here, because `HttpClient` doesn't check the answer
   * against it.
   */
  getProduct(productId: Id): Observable<Product> {
    return this.http.get<Product>(address`/api/products/${productId}`);
  }

  getProductImages(productId: Id): Observable<ProductImage[]> {
    return this.http.get<ProductImage[]>(address`/api/products/${productId}/images`);
  }

  /**
   * The answer is typed as `unknown`, so a caller has to narrow it before using it.
   */
  searchVariants(search: {
    query: string;
    limit: number;
    offset: number;
    location: Id;
  }): Observable<unknown> {
    const { query, limit, offset, location } = search;
    return this.http.get(
      address`/api/pos/locations/${location}/variants?query=${query}&limit=${limit}&offset=${offset}`,
    );
  }
}
