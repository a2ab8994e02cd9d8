import type { PrintLayoutType } from '../app-constants';

export type AmountVisibilityType = 'AmountOnly' | 'RateOnly' | 'AmountAndRate';

/** Controls what a receipt shows. A missing setting counts as off. */
export interface TemplateSettings {
  readonly companyLogo?: boolean;
  /** Shows the merchant's address, not the customer's. */
  readonly address?: boolean;
  readonly commercialNumber?: boolean;
  readonly orderNumberEnabled?: boolean;
  /** The first order number that the back end uses. */
  readonly orderNumberStart?: number | string;
  /** Changes the title from "Simple taxable invoice" to "Taxable invoice". */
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
  /** How the newer API family's receipts show the tax under each product. If this is empty, they don't show it. */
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
  /** The image's URL, or the image itself as a data URL. */
  readonly commentImage?: string;
  readonly showComment?: boolean;
  readonly comment?: string;
  readonly termsOfService?: boolean;
  readonly thanksYouImg?: boolean;
  /** In pixels. The default is 13. */
  readonly textSize?: number | string;
  /** The language of the receipt, which can differ from the language of the app. */
  readonly printLanguage?: string;
  readonly printLayout?: PrintLayoutType;
  readonly displaySectionC?: boolean;
  /**
   * These two settings are for kitchen tickets. They select all products with a category, and all products without one.
   */
  readonly forAllCategories?: boolean;
  readonly forUnCategorisedProducts?: boolean;
}

export const SALE_RECEIPT_ID = 3;
export const SALE_RECEIPT_TYPE = 1;

export interface PrintTemplate {
  /** The default sale receipt has the ID `SALE_RECEIPT_ID`. */
  readonly id: number;
  readonly name: string;
  /** `SALE_RECEIPT_TYPE`, or 2 for a kitchen ticket. */
  readonly typeId: number;
  readonly versionNumber: number;
  readonly settings: TemplateSettings;
  /** The categories whose products are printed on the kitchen ticket. */
  readonly TemplateCategories?: readonly { readonly categoryId: number }[];
}
