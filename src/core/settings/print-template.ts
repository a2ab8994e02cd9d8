import type { PrintLayoutType } from '../app-constants';

export type AmountVisibilityType = 'AmountOnly' | 'RateOnly' | 'AmountAndRate';

/** Controls what a receipt or kitchen ticket shows. A missing setting counts as off. */
export interface TemplateSettings {
  readonly companyLogo?: boolean;
  /** Whether to show the merchant's address. The customer's address has its own setting, `customerLocation`. */
  readonly address?: boolean;
  readonly commercialNumber?: boolean;
  readonly orderNumberEnabled?: boolean;
  /**
   * The first order number that the back end gives to a sale. The back end counts up to a maximum, for example from 1
   * to 100, and then starts from the first number again. Sales that are made without a network get numbers above this
   * maximum, so that they never have the same number as a sale from the back end.
   */
  readonly orderNumberStart?: number | string;
  /**
   * Whether the shop sells to companies. The receipt then has the title "Taxable invoice" instead of "Simple taxable
   * invoice".
   */
  readonly sellOnB2B?: boolean;
  readonly displaySellInvoiceNumberInReturnReceipt?: boolean;
  readonly dateOfSupply?: boolean;
  readonly salesmanInvoice?: boolean;
  readonly salesmanReceipt?: boolean;
  readonly customerName?: boolean;
  readonly customerPhoneNumber?: boolean;
  readonly customerVATNumber?: boolean;
  readonly customerLocation?: boolean;
  readonly customerAdditionalIdentifier?: boolean;
  readonly customerIdentifierType?: 'customerCommercialNumber' | 'customerNationalId';
  readonly skuBarcode?: boolean;
  readonly includePrice?: boolean;
  readonly includeTotal?: boolean;
  readonly totalTaxInclusive?: boolean;
  readonly totalTaxExclusive?: boolean;
  readonly tax?: boolean;
  readonly taxPercentage?: boolean;
  /**
   * What receipts on narrow paper show below each product: the amount of the tax, its rate, or both. "" shows neither.
   * For sales that were made with the back end's older API, `tax` and `taxPercentage` decide this instead.
   */
  readonly lineItemTaxVisibilityType?: AmountVisibilityType | '';
  readonly discount?: boolean;
  readonly promotion?: boolean;
  readonly weightUnit?: boolean;
  readonly packRateMainProduct?: boolean;
  readonly compositeChilds?: boolean;
  readonly serialNumber?: boolean;
  readonly batchNumberBatchQty?: boolean;
  readonly totalItems?: boolean;
  readonly hideNaPromotionFooter?: boolean;
  readonly hideNaDiscountFooter?: boolean;
  readonly salesNote?: boolean;
  readonly invoiceBarcode?: boolean;
  readonly qrCode?: boolean;
  readonly showCommentImage?: boolean;
  /** An image for the bottom of the receipt: either its URL, or the image itself as a data URL. */
  readonly commentImage?: string;
  readonly showComment?: boolean;
  readonly comment?: string;
  readonly termsOfService?: boolean;
  readonly thanksYouImg?: boolean;
  /** The text size in pixels. The default is 13. */
  readonly textSize?: number | string;
  /** The language of the receipt, which can differ from the language of the app. */
  readonly printLanguage?: string;
  readonly printLayout?: PrintLayoutType;
  readonly displaySectionC?: boolean;
  /**
   * For kitchen tickets only: `forAllCategories` includes all products that have a category, and
   * `forUnCategorisedProducts` includes all products that have none.
   */
  readonly forAllCategories?: boolean;
  readonly forUnCategorisedProducts?: boolean;
}

export const SALE_RECEIPT_ID = 3;
export const SALE_RECEIPT_TYPE = 1;

export interface PrintTemplate {
  /** The ID of the default template for sale receipts is always `SALE_RECEIPT_ID`. */
  readonly id: number;
  readonly name: string;
  /** Either `SALE_RECEIPT_TYPE` or, for a kitchen ticket, 2. */
  readonly typeId: number;
  readonly versionNumber: number;
  readonly settings: TemplateSettings;
  /** For kitchen tickets only: the categories whose products are printed on the ticket. */
  readonly TemplateCategories?: readonly { readonly categoryId: number }[];
}
