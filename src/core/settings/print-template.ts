import type { PrintLayoutType } from '../app-constants';

export type AmountVisibilityType = 'AmountOnly' | 'RateOnly' | 'AmountAndRate';

/** What a receipt shows. An absent switch is off. */
export interface TemplateSettings {
  readonly companyLogo?: boolean;
  /** the merchant's own */
  readonly address?: boolean;
  readonly commercialNumber?: boolean;
  readonly orderNumberEnabled?: boolean;
  /** the first order number that the back end gives out */
  readonly orderNumberStart?: number | string;
  /** title "Taxable invoice" instead of "Simple taxable invoice" */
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
  /** the tax under each product on receipts of the newer back end; none when empty */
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
  /** address or data address */
  readonly commentImage?: string;
  readonly showComment?: boolean;
  readonly comment?: string;
  readonly termsOfService?: boolean;
  readonly thanksYouImg?: boolean;
  /** pixels; 13 when absent */
  readonly textSize?: number | string;
  /** language of the receipt, whatever the screens speak */
  readonly printLanguage?: string;
  readonly printLayout?: PrintLayoutType;
  readonly displaySectionC?: boolean;
  /** kitchen tickets: every categorised line; lines without a category */
  readonly forAllCategories?: boolean;
  readonly forUnCategorisedProducts?: boolean;
}

export const SALE_RECEIPT_ID = 3;
export const SALE_RECEIPT_TYPE = 1;

export interface PrintTemplate {
  /** `SALE_RECEIPT_ID` is the default sale receipt */
  readonly id: number;
  readonly name: string;
  /** `SALE_RECEIPT_TYPE`, or 2 for a kitchen ticket */
  readonly typeId: number;
  readonly versionNumber: number;
  readonly settings: TemplateSettings;
  /** the categories whose lines a kitchen ticket takes */
  readonly TemplateCategories?: readonly { readonly categoryId: number }[];
}
