import type { TemplateSettings } from '../../core/settings/print-template';
import type { Markup } from './markup';
import type { ReceiptLabels } from './receipt-labels';

/** The URL of each picture on a receipt. `undefined` if the picture is switched off or can't be loaded. */
export interface ReceiptPictures {
  readonly logo?: string;
  readonly qrCode?: string;
  readonly barcode?: string;
  readonly comment?: string;
  readonly thankYou?: string;
}

/** The settings and helpers that all parts of a receipt need to create their HTML. */
export interface ReceiptContext {
  readonly settings: TemplateSettings;
  readonly isWide: boolean;
  readonly labels: ReceiptLabels;
  readonly pictures: ReceiptPictures;
  /**
   * Translates a text from the merchant's data, such as the name of a payment method, into the language of the receipt.
   * A text without a translation is returned unchanged.
   */
  readonly translate: (text: string) => string;
  readonly money: (amount: number) => Markup;
}
