import type { RecordedPromotion, VariantType } from '../product/product-variant';
import type { CustomFieldData } from './custom-field-data';

/** A line of a stored invoice. "Exclusive" is without tax, "Inclusive" with it. */
export interface VariantToInvoice {
  /** Once it is stored. */
  readonly id?: number;
  /** Position in the sale, from 0. */
  readonly sno: number;
  readonly sku: string;
  readonly name: string;
  readonly quantity: number;
  /** Unit prices before promotion and discounts. */
  readonly originalPriceEx: number;
  readonly originalPriceInc: number;
  readonly availableLocationQuantity: number;
  /** Unit prices after them. */
  readonly costExclusive: number;
  readonly costInclusive: number;
  /** A fraction; the invoice's once that has a discount. */
  readonly discountRate: number;
  /** As the sale's prices are: with or without tax. */
  readonly priceAfterPromoOrDiscount: number;
  /** The whole line without its extras. */
  readonly totalExclusive: number;
  readonly totalInclusive: number;
  readonly packCost?: number;
  /** Amount off the whole line, without tax. */
  readonly discount: number;
  readonly taxAmount: number;
  readonly promotion?: RecordedPromotion | null;
  /** All units when the promotion doesn't say how many. */
  readonly promotionQuantity: number;
  readonly productVariantId: number;
  readonly type: VariantType;
  readonly productType?: string;
  readonly trackType?: string | null;
  readonly taxId?: number;
  /** JSON text of the tax. */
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

/** A row that another program may have stored: some amounts can be missing and count as 0. */
export type RecordedRow = Omit<VariantToInvoice, OptionalAmount> &
  Partial<Pick<VariantToInvoice, OptionalAmount>>;
type OptionalAmount = 'originalPriceEx' | 'originalPriceInc' | 'discount' | 'discountRate';

/** Amounts are for one extra, `quantity` counts those of the whole line. */
export interface VariantToInvoiceExtra {
  readonly extraId: number;
  readonly name?: string;
  readonly sku?: string;
  readonly availableLocationQuantity?: number;
  readonly productVariantId?: number | null;
  /** Units of the extra's own product that one extra uses. */
  readonly rate?: number | null;
  readonly quantity: number;
  readonly price: number;
  readonly taxAmount: number;
  readonly taxJson?: string;
  cost?: number;
  /* After an invoice discount. */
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

/** What a package holds; also of packages inside a composite, whose `parentSku` tells them apart. */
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
  /** Absent when the location doesn't hold it. */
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
