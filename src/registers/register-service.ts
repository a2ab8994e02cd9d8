import { HttpClient, type HttpContext, HttpErrorResponse } from '@angular/common/http';
import { inject, Service, untracked } from '@angular/core';
import { catchError, type Observable, of, Subject, tap, throwError } from 'rxjs';
import type { ProductImage } from '../core/back-end/api-service';
import { address } from '../core/http/address';
import { inBackground } from '../core/http/back-end-request';
import type { MerchantRecord } from '../core/session/merchant-record';
import { SignedInUser } from '../core/session/signed-in-user';
import { environment } from '../environments/environment';
import type { CategoryModel } from '../products/category-model';
import { MerchantCategories } from '../products/merchant-categories';
import type { Product, ProductVariant } from '../products/variant-types';
import type {
  EnteredAmount,
  Id,
  LayoutCategoryProducts,
  Register,
  RegisterCloseRequest,
  RegisterLayout,
  RegisterReport,
  SellingSessionBooking,
} from './register-types';

/** The fields of a sale that the method `sell` sets or deletes before sending the sale to the back end. */
export interface SaleBody {
  completionDate?: unknown;
  timezoneOffset?: string;
}

/** Loads, opens and closes registers. Also sends the sales and the product returns of a register to the back end. */
@Service()
export class RegisterService {
  private readonly http = inject(HttpClient);
  private readonly categories = inject(MerchantCategories);
  private readonly user = inject(SignedInUser);
  private readonly registerRead = new Subject<Register>();
  /** Emits each register that was loaded from the back end, whichever part of the app requested it. */
  readonly registerLoaded = this.registerRead.asObservable();

  get userData(): MerchantRecord | null {
    // Without `untracked`, an Angular effect that loads a register would run again whenever the user's data changes.
    return untracked(this.user.current);
  }

  async updateUserData(): Promise<void> {
    await this.user.load();
  }

  /**
   * Reserves a register for this device, because only one device at a time can use a register. Emits `true` if this
   * device can use it now, and `false` if another device is using it.
   */
  bookRegisterSellingSession({ registerId, ...booking }: SellingSessionBooking): Observable<unknown> {
    return this.http.put(address`/api/pos-service/registers/${registerId}/selling-session`, booking, {
      context: inBackground(),
    });
  }

  unRegisterSellingSession(userId: number, registerId: Id): Observable<unknown> {
    return this.http.delete(address`/api/pos-service/registers/${registerId}/selling-session`, {
      body: { userId },
      context: inBackground(),
    });
  }

  openRegister(
    registerId: Id,
    { userId, amount }: { userId: number; amount: EnteredAmount },
  ): Observable<Register> {
    const body = { userId, openingAmount: amount };
    return this.http.put<Register>(address`/api/pos/registers/${registerId}/open`, body);
  }

  closeRegister(registerId: Id, request: RegisterCloseRequest): Observable<RegisterReport> {
    return this.http.put<RegisterReport>(address`/api/pos/registers/${registerId}/close`, request);
  }

  /**
   * Loads a register. If the merchant uses phones as card terminals, the register's payment methods include these
   * terminals.
   */
  getRegister(registerId: Id, context?: HttpContext): Observable<Register> {
    const query = this.userData?.nearpayMerchantId ? '?showSoftPos=true' : '';
    return this.http
      .get<Register>(address`/api/pos/registers/${registerId}` + query, { context })
      .pipe(tap((register) => this.registerRead.next(register)));
  }

  /** Loads a register, or emits `undefined` if the register doesn't exist. */
  findRegister(registerId: Id, context?: HttpContext): Observable<Register | undefined> {
    return this.getRegister(registerId, context).pipe(
      catchError((error: unknown) =>
        error instanceof HttpErrorResponse && error.status === 404 ? of(undefined) : throwError(() => error),
      ),
    );
  }

  /**
   * Finds the variant with this barcode at a stock location. If no variant has the barcode, the answer has no `sku`.
   */
  getVariantByScannerCode(code: string, locationId: Id): Observable<Partial<ProductVariant>> {
    return this.http.get<Partial<ProductVariant>>(address`/api/pos/locations/${locationId}/scanner/${code}`);
  }

  getLayouts(layoutId: Id): Observable<RegisterLayout> {
    return this.http.get<RegisterLayout>(address`/api/pos/layouts/${layoutId}`);
  }

  getLayoutCategoryProducts(
    categoryId: Id,
    locationId: Id,
    offset: Id,
    limit: Id,
  ): Observable<LayoutCategoryProducts> {
    return this.http.get<LayoutCategoryProducts>(
      address`/api/pos/layouts/category/${categoryId}/${locationId}/products?offset=${offset}&limit=${limit}`,
    );
  }

  /**
   * Sends a sale to the back end, together with the device's time zone. `toNewerBackEnd` decides whether the older or
   * the newer API is used.
   */
  sell<Answer>(
    registerId: Id,
    invoice: SaleBody,
    toNewerBackEnd = false,
    context?: HttpContext,
  ): Observable<Answer> {
    // A sale that is sent again already has a time zone. Keep it, because the device's time zone may have changed since
    // the first attempt.
    invoice.timezoneOffset ??= String(new Date().getTimezoneOffset());
    if (!toNewerBackEnd) {
      const path = address`/api/pos/registers/${registerId}/sell`;
      return this.http.post<Answer>(path, invoice, { context });
    }
    // The newer API sets the date of a sale itself.
    delete invoice.completionDate;
    return this.http.post<Answer>(`${environment.vostaneUrl}/pos/sell`, invoice, { context });
  }

  returnOrder<Answer>(registerId: Id, body: object, context?: HttpContext): Observable<Answer> {
    const url = address`/api/pos/registers/${registerId}/return`;
    return this.http.post<Answer>(url, body, { context });
  }

  /** @deprecated This app doesn't use it. Kept for other apps that share this code. */
  getCategories(): Observable<readonly CategoryModel[]> {
    return this.categories.get();
  }

  /** @deprecated This app doesn't use it. Kept for other apps that share this code. */
  categoriesLoaded(): boolean {
    return this.categories.areFetched;
  }

  /** @deprecated This app doesn't use it. Kept for other apps that share this code. */
  getCategoriesObs(): Observable<readonly CategoryModel[]> {
    return this.categories.fetched;
  }

  /** @deprecated This app doesn't use it. Kept for other apps that share this code. */
  getProduct(productId: Id): Observable<Product> {
    return this.http.get<Product>(address`/api/products/${productId}`);
  }

  /** @deprecated This app doesn't use it. Kept for other apps that share this code. */
  getProductImages(productId: Id): Observable<ProductImage[]> {
    return this.http.get<ProductImage[]>(address`/api/products/${productId}/images`);
  }

  /** @deprecated This app doesn't use it. Kept for other apps that share this code. */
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
