import { HttpClient, type HttpContext } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import type { Observable } from 'rxjs';
import { environment } from '../../environments/environment';
import { NativeHttp, type NativeResponse } from '../../platform/device/native-http';
import { address } from '../http/address';

export interface ProductImage {
  readonly link: string;
}

export interface Terminal {
  readonly id: number | string;
  readonly tid: string;
  readonly is_connected: boolean;
  readonly merchant?: { readonly name?: string };
}

export interface TerminalReceipt {
  readonly tid?: string;
  readonly card_scheme?: { readonly name?: { readonly english?: string } };
  readonly amount_authorized?: { readonly value?: string };
  readonly approval_code?: { readonly value?: string };
}

/** Sends the back-end requests that are needed in several parts of the app. */
@Service()
export class ApiService {
  private readonly http = inject(HttpClient);
  private readonly nativeHttp = inject(NativeHttp);

  /** Returns a truthy value if the signed-in user may use this register. */
  getRegisterAuth(registerId: number | string): Observable<unknown> {
    return this.http.get(address`/api/pos/registers/${registerId}/auth`);
  }

  /** @deprecated This app doesn't use it. Kept for other apps that share this code. */
  getImages(productId: number): Observable<ProductImage[]> {
    return this.http.get<ProductImage[]>(address`/api/products/${productId}/images`);
  }

  /** @deprecated This app doesn't use it. Kept for other apps that share this code. */
  getVariantImages(variantId: number): Observable<ProductImage[]> {
    return this.http.get<ProductImage[]>(address`/api/variants/${variantId}/images`);
  }

  /**
   * Returns up to `limit` SKUs that no product uses yet. `productSku` is the current SKU of the product that needs a
   * new one, or `null` if the product is new.
   */
  getNextSKU(productSku: string | null, limit: number): Observable<string[]> {
    const params = { productSku: String(productSku), limit };
    return this.http.get<string[]>('/api/variants/nextSKUCode', { params });
  }

  saveProduct<Product>(
    product: object,
  ): Observable<{ readonly success: boolean; readonly product: Product }> {
    return this.http.post<{ readonly success: boolean; readonly product: Product }>('/api/products', product);
  }

  /** Returns the card terminal with this ID or, if no ID is given, all card terminals that aren't in use. */
  getTerminals(tid?: string, context?: HttpContext): Observable<{ terminals: Terminal[] }> {
    const params = { ...(tid && { tid }), limit: 100 };
    return this.http.get<{ terminals: Terminal[] }>('/api/payments/nearpay/terminals', { params, context });
  }

  findTransaction(id: string): Observable<{ transaction: { receipts: TerminalReceipt[] } }> {
    return this.http.get<{ transaction: { receipts: TerminalReceipt[] } }>(
      address`/api/payments/nearpay/transactions/${id}`,
    );
  }

  /** Fetches a card payment's receipt as an HTML page from the terminal provider's website. */
  getReceipt(id: string): Observable<string> {
    return this.http.get(environment.nearPayBaseUrl + address`ui/receipt/${id}`, { responseType: 'text' });
  }

  /** Tells the support team about a problem with a card terminal. */
  addVelmoPaySlackLogs(text: string): Promise<NativeResponse> {
    console.log('addVelmoPaySlackLogs: ', text);
    return this.nativeHttp.request({
      method: 'POST',
      url: environment.supportWebhookUrl,
      headers: { 'Content-Type': 'application/json' },
      body: { text },
    });
  }
}
