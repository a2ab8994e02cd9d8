/** An announcement for merchants, which the app shows as a popup. The app loads the announcements when it starts. */
export interface MarketingPopupEntry {
  /** This ID is also the storage key under which the device remembers when it last showed the announcement. */
  readonly id: string | number;
  readonly isActive: boolean;
  /**
   * The platforms on which the announcement is shown: a string that contains "android", "ios" or both. Without this
   * string, the announcement is never shown.
   */
  readonly platform?: unknown;
  /** The first day on which the announcement is no longer shown, in the format "DD-MM-YYYY". */
  readonly expireDate?: string;
  readonly intervalType: string;
  /** How many days, weeks or months (see `intervalType`) must pass before the device shows the announcement again. */
  readonly intervalCount: number | string;
  readonly popupType: 'image' | 'simple';
  readonly imageUrl?: string;
  readonly title?: string;
  readonly description?: string;
  readonly buttonName: string;
  readonly actionUrl?: string;
}
