import { HttpClient } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import type { Observable } from 'rxjs';

export interface PosSetting {
  /** The key of the setting, such as "pos.inv.tax". `PosSettingKey` lists the keys that the app uses. */
  readonly settingName: string;
  /** Usually "1" (on) or "0" (off). A few settings hold other values, such as a language. */
  readonly settingValue: string;
}

export interface WeightedProductConfiguration {
  /** The unit of weighed products, such as "kg". */
  readonly unit?: string;
  /** The first digits of the barcodes that the shop's weighing scales print. */
  readonly starter?: string | number | null;
  readonly hasCheckDigit?: boolean;
  /** "Price" if the barcodes from weighing scales end with a price. Otherwise, they end with a weight. */
  readonly lastDigits?: string | null;
  /** The number of decimals in the price or weight that a weighing scale's barcode contains. */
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

  getnearpayToken(terminalId: string): Observable<{ token: string }> {
    return this.http.post<{ token: string }>('/api/payments/nearpay/auth', { terminal_id: terminalId });
  }
}
