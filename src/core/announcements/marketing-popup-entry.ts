/** An announcement to merchants from remote configuration. */
export interface MarketingPopupEntry {
  /** Also the storage key under which the device remembers when it last showed the announcement. */
  readonly id: string | number;
  readonly isActive: boolean;
  /** Text that contains "android", "ios" or both. */
  readonly platform?: unknown;
  /** In the format "DD-MM-YYYY". The announcement is shown until the day before. */
  readonly expireDate?: string;
  readonly intervalType: string;
  /** The number of days, weeks or months (see `intervalType`) before the announcement is shown again. */
  readonly intervalCount: number | string;
  readonly popupType: 'image' | 'simple';
  readonly imageUrl?: string;
  readonly title?: string;
  readonly description?: string;
  readonly buttonName: string;
  readonly actionUrl?: string;
}
