import { HttpClient, type HttpContext } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import type { Observable } from 'rxjs';

export interface StockLocation {
  readonly id: number;
  readonly name: string;
  /**
   * Whether this is the default location. Receipts show the address of the default location as the merchant's address.
   */
  readonly isDefault?: boolean;
  readonly buildingNo?: string | null;
  readonly streetName?: string | null;
  readonly districtName?: string | null;
  readonly city?: string | null;
  readonly zipCode?: string | null;
  readonly countryKey?: string | null;
  readonly country?: string | null;
}

export interface StoreUser {
  readonly id: number;
  readonly name: string;
  /** The status of the user's account. Only "Active" users can be selected as the salesperson for a sale. */
  readonly status: string;
}

export interface Country {
  /** The country code, such as "SA". `countryKey` has the same value. */
  readonly code: string;
  readonly countryKey: string;
  readonly name: string;
}

@Service()
export class SettingService {
  private readonly http = inject(HttpClient);

  getAllStockLocations(context?: HttpContext): Observable<StockLocation[]> {
    return this.http.get<StockLocation[]>('/api/stock-location', { context });
  }

  getAllStoreUsers(): Observable<StoreUser[]> {
    return this.http.get<StoreUser[]>('/api/settings/users');
  }

  /** Returns the user's name. */
  getUser(id: number): Observable<string> {
    return this.http.get<string>(`/api/users/user-name/${id}`);
  }

  getCountries(): Observable<Country[]> {
    return this.http.get<Country[]>('/api/lookups/countries');
  }
}
