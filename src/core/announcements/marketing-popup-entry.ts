/** An announcement to merchants, published by remote configuration. */
export interface MarketingPopupEntry {
  /** also names the local key that holds when it was last shown */
  readonly id: string | number;
  readonly isActive: boolean;
  /** holds "android", "ios" or both */
  readonly platform?: unknown;
  /** "DD-MM-YYYY": shown until the day before */
  readonly expireDate?: string;
  readonly intervalType: string;
  /** least number of whole units between two showings */
  readonly intervalCount: number | string;
  readonly popupType: 'image' | 'simple';
  readonly imageUrl?: string;
  readonly title?: string;
  readonly description?: string;
  readonly buttonName: string;
  readonly actionUrl?: string;
}
