import { HttpClient } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import type { Observable } from 'rxjs';

export interface PosSetting {
  /** a `PosSettingKey` */
  readonly settingName: string;
  /** "1" on, "0" off; a text for the few settings that hold one */
  readonly settingValue: string;
}

export interface WeightedProductConfiguration {
  /** unit shown for weighed products */
  readonly unit?: string;
  /** how a scale's barcode begins */
  readonly starter?: string | number | null;
  readonly hasCheckDigit?: boolean;
  /** "Price" when the code ends with a price, otherwise with a weight */
  readonly lastDigits?: string | null;
  /** decimals of that value */
  readonly decimalNumberDigits?: number | null;
}

@Service()
export class PosSettingsService {
  private readonly http = inject(HttpClient);

  getSettings(): Observable<PosSetting[]> {
    return this.http.get<PosSetting[]>('/api/pos/settings');
  }

  getWeightedProductConfiguration(): Observable<WeightedProductConfiguration> {
    return this.http.get<WeightedProductConfiguration>('/api/configurations/weighted-product');
  }

  /** The session token of a card terminal. */
  getnearpayToken(terminalId: string): Observable<{ token: string }> {
    return this.http.post<{ token: string }>('/api/payments/nearpay/auth', { terminal_id: terminalId });
  }
}
