import type { TemplateSettings } from '../../core/settings/print-template';
import type { Markup } from './markup';
import type { ReceiptLabels } from './receipt-labels';

/** Sources of the pictures, each missing where it is switched off or can't be had. */
export interface ReceiptPictures {
  readonly logo?: string;
  readonly qrCode?: string;
  readonly barcode?: string;
  readonly comment?: string;
  readonly thankYou?: string;
}

/** What every part of a receipt is written with. */
export interface Sheet {
  readonly settings: TemplateSettings;
  readonly isWide: boolean;
  readonly labels: ReceiptLabels;
  readonly pictures: ReceiptPictures;
  /** A text of the merchant's, such as a payment method, in the receipt's language where it is known. */
  readonly say: (text: string) => string;
  readonly money: (amount: number) => Markup;
}
