import { type HttpContext, HttpErrorResponse } from '@angular/common/http';
import { inject, Service, untracked } from '@angular/core';
import { catchError, type Observable, of, Subject, tap, throwError } from 'rxjs';
import { address } from '../core/http/address';
import { inBackground } from '../core/http/back-end-request';
import type { MerchantRecord } from '../core/session/merchant-record';
import { SignedInUser } from '../core/session/signed-in-user';
import { environment } from '../environments/environment';
import type { ProductVariant } from '../products/variant-types';
import { SpareRegisterCalls } from './spare/spare-register-calls';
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

/** What either back end's sale has in common for the one who posts it. */
export interface SaleBody {
  completionDate?: unknown;
  timezoneOffset?: string;
}

/** The back end's calls about registers: their shifts, their layout, and what is sold on them. */
@Service()
export class RegisterService extends SpareRegisterCalls {
  private readonly user = inject(SignedInUser);
  private readonly registerRead = new Subject<Register>();
  /** Registers as they are now, whoever asked for them. */
  readonly read = this.registerRead.asObservable();

  get userData(): MerchantRecord | null {
    // Who asks for a register in an effect doesn't ask again for every reading of the user.
    return untracked(this.user.current);
  }

  async updateUserData(): Promise<void> {
    await this.user.find();
  }

  /** Whether this device now holds the right to sell on the register. */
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

  /** The phone's own card terminal is among the payment methods only for a merchant who has one. */
  getRegister(registerId: Id, context?: HttpContext): Observable<Register> {
    const query = this.userData?.nearpayMerchantId ? '?showSoftPos=true' : '';
    return this.http
      .get<Register>(address`/api/pos/registers/${registerId}` + query, { context })
      .pipe(tap((register) => this.registerRead.next(register)));
  }

  /** Gives undefined where the merchant no longer has the register. */
  findRegister(registerId: Id, context?: HttpContext): Observable<Register | undefined> {
    return this.getRegister(registerId, context).pipe(
      catchError((error: unknown) =>
        error instanceof HttpErrorResponse && error.status === 404 ? of(undefined) : throwError(() => error),
      ),
    );
  }

  /** The variant with this barcode at a stock location. An answer without `sku`: there is none. */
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

  /** Posts a sale, once, to the older or the newer back end. Adds the device's time zone to the body. */
  sell<Answer>(
    registerId: Id,
    invoice: SaleBody,
    toNewerBackEnd = false,
    context?: HttpContext,
  ): Observable<Answer> {
    // A sale that is sent again is the same sale.
    invoice.timezoneOffset ??= String(new Date().getTimezoneOffset());
    if (!toNewerBackEnd) {
      const path = address`/api/pos/registers/${registerId}/sell`;
      return this.http.post<Answer>(path, invoice, { context });
    }
    // The newer back end dates its sales itself.
    delete invoice.completionDate;
    return this.http.post<Answer>(`${environment.vostaneUrl}/pos/sell`, invoice, { context });
  }

  returnOrder<Answer>(registerId: Id, body: object, context?: HttpContext): Observable<Answer> {
    const url = address`/api/pos/registers/${registerId}/return`;
    return this.http.post<Answer>(url, body, { context });
  }
}
