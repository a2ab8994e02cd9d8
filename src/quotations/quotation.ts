import type { DiscountType, SellType } from '../core/app-constants';
import type { PriceConfiguration } from '../core/settings/tax-service';
import type { Customer } from '../offline/customers/customer';
import type { ProductVariant } from '../products/variant-types';

/*
 * Quotations as they travel: every name is a wire name. Money is in riyals and not rounded; "as sold"
 * means with tax where the merchant’s prices included it that day.
 */

/** What both the till writes and the back end gives back. */
interface QuotationFields {
  /** midnight UTC of the last day on which it holds */
  readonly expiryDate: string;
  readonly issueDate: string;
  readonly createdAt: string;
  readonly sellType: SellType;
  /** of weighed goods */
  readonly unit?: string;
  readonly terms: string | null;
  /** JSON of the discount on all of it: a `QuotationDiscountEntry`, or none */
  readonly discountsJson: string;
  /** JSON of a `QuotationTaxEntry` for each tax code */
  readonly taxJson: string;
  readonly totalTax: number;
  readonly totalDiscount: number;
  /** after promotions, before the discount */
  readonly subtotalTaxExclusive: number;
  readonly totalPriceTaxInclusive: number;
}

export interface Quotation extends QuotationFields {
  /** part of its number */
  readonly id: number;
  readonly issuerName?: string;
  /** as they are now */
  readonly Customer?: Customer | null;
  readonly StockLocation?: { readonly id: number; readonly name: string };
  readonly companyName?: string | null;
  readonly companyAddress?: string | null;
  readonly companyVatNumber?: string | null;
  readonly companyLogoUrl?: string | null;
  readonly priceConfigurationJson?: PriceConfiguration | null;
  readonly VariantToQuotations?: readonly QuotedLine[];
}

/** A line as it was quoted, with the variant as it is now. */
export interface QuotedLine extends Omit<VariantToQuotation, 'VariantToQuotationToExtras'> {
  readonly VariantToQuotationToExtras?: readonly VariantToQuotationToExtra[];
  /** missing once the product was deleted; its prices are without tax */
  readonly ProductVariant?: ProductVariant | null;
}

export interface VariantToQuotation {
  readonly productVariantId: number;
  readonly quantity: number;
  /** of one unit without its extras, after the line’s discount or promotion */
  readonly priceTaxExclusive: number;
  /** off one unit, as sold */
  readonly discount: number;
  readonly totalTaxExclusive: number;
  /** on one unit with its extras, after the discount on the whole quotation */
  readonly tax: number;
  readonly totalPriceTaxInclusive: number;
  /** JSON of a `QuotationTaxEntry` */
  readonly taxJson: string;
  /** JSON of a `QuotationLinePromotion` */
  readonly promotionsJson: string;
  readonly VariantToQuotationToExtras: readonly VariantToQuotationToExtra[];
}

export interface VariantToQuotationToExtra {
  readonly extraId: number;
  readonly name: string;
  /** with each unit of the line */
  readonly quantity: number;
  readonly priceTaxExclusive: number;
  /** as sold */
  readonly price: number;
  /** on one extra */
  readonly tax: number;
  readonly totalPrice: number;
}

export interface QuotationTaxEntry {
  readonly code?: string;
  readonly name?: string;
  /** percent */
  readonly rate?: number;
  readonly value: number;
}

/** The promotion that a line was quoted with; only the amount when there was none. */
export interface QuotationLinePromotion {
  readonly promotionId?: number;
  readonly name?: string;
  readonly discountType?: string;
  readonly amount?: number;
  readonly itemIds?: readonly number[];
  readonly isAll?: number;
  readonly itemType?: string;
  readonly type?: string;
  /** what it took off the whole line, without tax */
  readonly discountApplied: number;
  readonly startDate?: string;
  readonly endDate?: string | null;
}

export interface QuotationDiscountEntry {
  readonly name: string;
  readonly discountType: string;
  /** what it comes to, without tax */
  readonly value: number;
  readonly type: typeof DiscountType.PERCENTAGE | typeof DiscountType.FIXED;
  /** as the cashier entered it */
  readonly discount: number;
}

export interface QuotationCustomerData {
  readonly id?: number | null;
  readonly name?: string | null;
  readonly vatNumber?: string | null;
  readonly commercialRegisterNumber?: string | null;
  readonly nationalId?: string | null;
  readonly countryKey?: string | null;
  readonly city?: string | null;
  readonly district?: string | null;
  readonly streetName?: string | null;
  readonly buildingNo?: string | null;
  readonly additionalNumber?: string | null;
  readonly mobileNumber?: string | null;
}

/** A new quotation on its way to the back end. */
export interface QuotationCreatePayload extends QuotationFields {
  readonly tempCustData: string | null;
  readonly stockLocationId: number;
  readonly merchantId: number;
  readonly registerId: number;
  readonly salesmanId: number | null;
  readonly customerId: number | null;
  readonly customerData: QuotationCustomerData;
  readonly totalTaxInclusive: null;
  readonly updatedAt: null;
  readonly VariantToQuotations: readonly VariantToQuotation[];
  readonly promotionsJson: null;
  readonly priceConfigurationJson: PriceConfiguration;
}
