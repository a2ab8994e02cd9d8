import { HttpClient, type HttpContext } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import type { Observable } from 'rxjs';
import { environment } from '../../environments/environment';
import { NativeHttp, type NativeResponse } from '../../platform/device/native-http';
import { address } from '../http/address';

export interface ProductImage {
  readonly link: string;
}

/** A card terminal of the merchant. */
export interface Terminal {
  readonly id: number | string;
  readonly tid: string;
  readonly is_connected: boolean;
  readonly merchant?: { readonly name?: string };
}

/** A card payment as its terminal printed it. */
export interface TerminalReceipt {
  readonly tid?: string;
  readonly card_scheme?: { readonly name?: { readonly english?: string } };
  readonly amount_authorized?: { readonly value?: string };
  readonly approval_code?: { readonly value?: string };
}

/** Requests that several screens share and that belong to none of them. */
@Service()
export class ApiService {
  private readonly http = inject(HttpClient);
  private readonly nativeHttp = inject(NativeHttp);

  /** Whether the signed-in user may sell on the register. */
  getRegisterAuth(registerId: number | string): Observable<unknown> {
    return this.http.get(address`/api/pos/registers/${registerId}/auth`);
  }

  getImages(productId: number): Observable<ProductImage[]> {
    return this.http.get<ProductImage[]>(address`/api/products/${productId}/images`);
  }

  getVariantImages(variantId: number): Observable<ProductImage[]> {
    return this.http.get<ProductImage[]>(address`/api/variants/${variantId}/images`);
  }

  /** Free codes for a new product, the next one first. */
  getNextSKU(productSku: string | null, limit: number): Observable<string[]> {
    const params = { productSku: String(productSku), limit };
    return this.http.get<string[]>('/api/variants/nextSKUCode', { params });
  }

  saveProduct<Product>(
    product: object,
  ): Observable<{ readonly success: boolean; readonly product: Product }> {
    return this.http.post<{ readonly success: boolean; readonly product: Product }>('/api/products', product);
  }

  /** The terminal with that id, or those that are free. */
  getTerminals(tid?: string, context?: HttpContext): Observable<{ terminals: Terminal[] }> {
    const params = { ...(tid && { tid }), limit: 100 };
    return this.http.get<{ terminals: Terminal[] }>('/api/payments/nearpay/terminals', { params, context });
  }

  findTransaction(id: string): Observable<{ transaction: { receipts: TerminalReceipt[] } }> {
    return this.http.get<{ transaction: { receipts: TerminalReceipt[] } }>(
      address`/api/payments/nearpay/transactions/${id}`,
    );
  }

  /** A page of the terminals' vendor. */
  getReceipt(id: string): Observable<string> {
    return this.http.get(environment.nearPayBaseUrl + address`ui/receipt/${id}`, { responseType: 'text' });
  }

  /** Tells the support team about a terminal step that failed. */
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
