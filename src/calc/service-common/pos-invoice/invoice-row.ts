import type { RecordedPromotion, VariantType } from '../product/product-variant';
import type { CustomFieldData } from './custom-field-data';

/** An invoice line in the format of the back end. "Exclusive" in a name means without tax, "Inclusive" with tax. */
export interface VariantToInvoice {
  /** The ID of the invoice line. It is missing until the back end has stored the line. */
  readonly id?: number;
  /** The position of the line in the sale, starting from 0. */
  readonly sno: number;
  readonly sku: string;
  readonly name: string;
  readonly quantity: number;
  /** The unit price before promotion and discounts, without and with tax. */
  readonly originalPriceEx: number;
  readonly originalPriceInc: number;
  readonly availableLocationQuantity: number;
  /** The selling price of one unit after promotion and discounts. Despite the names, this isn't the merchant's cost. */
  readonly costExclusive: number;
  readonly costInclusive: number;
  /**
   * A fraction, such as 0.1 for 10 %. If the invoice has a discount, this is the rate of the invoice discount.
   * Otherwise, it is the rate of the line's own discount.
   */
  readonly discountRate: number;
  /**
   * The unit price after the promotion and the line's own discount. It includes tax if the `taxation` of the sale is
   * "Inclusive".
   */
  readonly priceAfterPromoOrDiscount: number;
  /**
   * The total of the line without tax, after promotion and discounts. The line's extras aren't included in this total
   * or in `totalInclusive`.
   */
  readonly totalExclusive: number;
  readonly totalInclusive: number;
  readonly packCost?: number;
  /**
   * The amount that a discount takes off the whole line, without tax. This is the line's own discount or, if the whole
   * invoice has a discount, the line's share of that discount. The app never applies both to the same sale. Promotions
   * aren't included.
   */
  readonly discount: number;
  readonly taxAmount: number;
  readonly promotion?: RecordedPromotion | null;
  /**
   * How many units of the line get the promotion: all of them, unless the sale request limits the promotion to fewer
   * units.
   */
  readonly promotionQuantity: number;
  readonly productVariantId: number;
  readonly type: VariantType;
  readonly productType?: string;
  readonly trackType?: string | null;
  readonly taxId?: number;
  readonly taxJson: string;
  readonly VariantToInvoiceExtras: readonly VariantToInvoiceExtra[];
  readonly CompositeVariantToInvoiceParts: readonly CompositeVariantToInvoicePart[];
  readonly VariantToInvoicePacks: readonly VariantToInvoicePack[];
  readonly VariantToInvoiceTracks: readonly VariantToInvoiceTrack[];
  readonly VariantToInvoiceEcards: readonly VariantToInvoiceEcard[];
  readonly CustomFieldsData: readonly CustomFieldData[];
  readonly WeightedVariantToInvoice?: { readonly unit: string };
  readonly oldCost?: number;
  readonly newCost?: number;
}

/**
 * A stored invoice line. If the line comes from another system, such as an online shop, the fields in `OptionalAmount`
 * may be missing.
 */
export type RecordedRow = Omit<VariantToInvoice, OptionalAmount> &
  Partial<Pick<VariantToInvoice, OptionalAmount>>;
type OptionalAmount = 'originalPriceEx' | 'originalPriceInc' | 'discount' | 'discountRate';

/**
 * An extra that was sold with an invoice line, such as cheese on a burger. `price` and `taxAmount` are for one extra,
 * before discounts. `quantity` is the number of extras on the whole line.
 */
export interface VariantToInvoiceExtra {
  readonly extraId: number;
  readonly name?: string;
  readonly sku?: string;
  readonly availableLocationQuantity?: number;
  readonly productVariantId?: number | null;
  /**
   * The number of units that each extra takes from the stock of its linked product, for example 2 if "double cheese"
   * takes 2 slices. Not used for extras without a linked product.
   */
  readonly rate?: number | null;
  readonly quantity: number;
  readonly price: number;
  readonly taxAmount: number;
  readonly taxJson?: string;
  cost?: number;
  /*
   * The fields below may be missing if the invoice has no discount. `discount` is the part of the invoice discount that
   * is taken off this extra. The other fields are amounts after the invoice discount. Despite their names,
   * `costExclusive` and `costInclusive` are the selling price of one extra, without and with tax.
   */
  readonly costExclusive?: number;
  readonly costInclusive?: number;
  readonly discount?: number;
  readonly taxAfterDiscount?: number;
  readonly totalExclusive?: number;
  readonly totalInclusive?: number;
}

export interface CompositeVariantToInvoicePart {
  readonly sku: string;
  readonly rate: number;
  readonly name?: string | null;
  readonly productVariantId: number;
  readonly type: VariantType;
  readonly availableLocationQuantity: number;
}

/**
 * The variant inside a pack. One pack contains `rate` units of this variant. `parentSku` is the SKU of the pack.
 */
export interface VariantToInvoicePack {
  readonly rate: number;
  readonly sku?: string;
  readonly name?: string | null;
  readonly productVariantId?: number;
  readonly availableLocationQuantity: number;
  readonly parentSku?: string;
}

export interface VariantToInvoiceTrack {
  readonly id?: number;
  readonly trackNo: string;
  readonly quantity: number;
  /**
   * The ID of this serial number or batch in the stock of the location. Missing if the location has no such serial
   * number or batch.
   */
  readonly variantToTrackId?: number;
  readonly issueDate?: string | null;
  readonly expiryDate?: string | null;
  readonly supplierId?: number | null;
  readonly trackType: 'batch' | 'serial';
  readonly productVariantToStockLocationId?: number;
}

export interface VariantToInvoiceEcard {
  readonly id?: number;
  readonly code: string;
  readonly ecardId: number;
}
