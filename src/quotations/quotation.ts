import type { DiscountType, SellType } from '../core/app-constants';
import type { PriceConfiguration } from '../core/settings/tax-service';
import type { Customer } from '../offline/customers/customer';
import type { ProductVariant } from '../products/variant-types';

/* These types describe quotations as the back end stores them. Amounts are in riyals and not rounded. */

/** The fields that a new quotation and a stored one have in common. */
interface QuotationFields {
  /**
   * The last day on which the quotation is valid, as an ISO string with the time 00:00 in UTC. The quotation is valid
   * until the end of this day.
   */
  readonly expiryDate: string;
  readonly issueDate: string;
  readonly createdAt: string;
  readonly sellType: SellType;
  /** The merchant's unit of measure for all products that are sold by weight, such as "kg". */
  readonly unit?: string;
  readonly terms: string | null;
  /**
   * A JSON array with the discount on the whole quotation, as a `QuotationDiscountEntry`. The array is empty if there
   * is no such discount.
   */
  readonly discountsJson: string;
  /** A JSON array with a `QuotationTaxEntry` for each tax code. */
  readonly taxJson: string;
  readonly totalTax: number;
  readonly totalDiscount: number;
  /** The sum of all lines without tax, after promotions but before the discount on the whole quotation. */
  readonly subtotalTaxExclusive: number;
  readonly totalPriceTaxInclusive: number;
}

export interface Quotation extends QuotationFields {
  /** The ID of the quotation. The quotation number ends with this ID. */
  readonly id: number;
  readonly issuerName?: string;
  /** The customer's current data, not the data at the time of the quotation. */
  readonly Customer?: Customer | null;
  readonly StockLocation?: { readonly id: number; readonly name: string };
  readonly companyName?: string | null;
  readonly companyAddress?: string | null;
  readonly companyVatNumber?: string | null;
  readonly companyLogoUrl?: string | null;
  readonly priceConfigurationJson?: PriceConfiguration | null;
  readonly VariantToQuotations?: readonly QuotedLine[];
}

/**
 * A line of a stored quotation. The quantity and the prices never change, but `ProductVariant` contains the current
 * data of the product.
 */
export interface QuotedLine extends Omit<VariantToQuotation, 'VariantToQuotationToExtras'> {
  readonly VariantToQuotationToExtras?: readonly VariantToQuotationToExtra[];
  /** The current data of the product variant. Its prices don't include tax. Missing if the product was deleted. */
  readonly ProductVariant?: ProductVariant | null;
}

export interface VariantToQuotation {
  readonly productVariantId: number;
  readonly quantity: number;
  /** The price of one unit without its extras, after the discount or promotion of the line. */
  readonly priceTaxExclusive: number;
  /** The discount on one unit. It includes tax if the merchant's prices included tax when the quotation was created. */
  readonly discount: number;
  readonly totalTaxExclusive: number;
  /** The tax on one unit with its extras, after the discount on the whole quotation. */
  readonly tax: number;
  readonly totalPriceTaxInclusive: number;
  /** A `QuotationTaxEntry` as JSON. */
  readonly taxJson: string;
  /** The promotion on this line: a `QuotationLinePromotion` as JSON. There is only one, despite the plural name. */
  readonly promotionsJson: string;
  readonly VariantToQuotationToExtras: readonly VariantToQuotationToExtra[];
}

export interface VariantToQuotationToExtra {
  readonly extraId: number;
  readonly name: string;
  /** The quantity of this extra for one unit of the product, such as 2 slices of cheese for each burger. */
  readonly quantity: number;
  readonly priceTaxExclusive: number;
  /**
   * The price of one unit of the extra. It includes tax if the merchant's prices included tax when the quotation was
   * created.
   */
  readonly price: number;
  /** The tax on one unit of the extra. */
  readonly tax: number;
  readonly totalPrice: number;
}

export interface QuotationTaxEntry {
  readonly code?: string;
  readonly name?: string;
  /** The tax rate in percent. */
  readonly rate?: number;
  readonly value: number;
}

/**
 * The promotion for a line at the time of the quotation. If there was no promotion, `discountApplied` is 0 and all
 * other fields are missing. If there was a promotion that didn't reduce the price, for example because the quotation
 * contains too few units, `discountApplied` is 0 and the other fields describe the promotion.
 */
export interface QuotationLinePromotion {
  readonly promotionId?: number;
  readonly name?: string;
  readonly discountType?: string;
  readonly amount?: number;
  readonly itemIds?: readonly number[];
  readonly isAll?: number;
  readonly itemType?: string;
  readonly type?: string;
  /** The amount by which the promotion has reduced the price of the whole line, without tax. */
  readonly discountApplied: number;
  readonly startDate?: string;
  readonly endDate?: string | null;
}

export interface QuotationDiscountEntry {
  readonly name: string;
  readonly discountType: string;
  /** The amount of the discount in riyals, without tax. */
  readonly value: number;
  readonly type: typeof DiscountType.PERCENTAGE | typeof DiscountType.FIXED;
  /** The number that the cashier entered: a percentage or an amount, depending on `type`. */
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
