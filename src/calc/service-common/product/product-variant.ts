import type { CustomFieldData } from '../pos-invoice/custom-field-data';

/** One version of a product, such as a shirt in one size. The fields have the format of the back end. */
export interface ProductVariant {
  readonly id: number;
  readonly sku: string;
  readonly name?: string | null;
  readonly type: VariantType;
  readonly trackType?: string | null;
  readonly isWeightedScale?: boolean;
  /** Whether the merchant keeps track of the stock. If not, any quantity can be sold. */
  readonly manageStockLevel?: boolean;
  readonly Product?: { readonly type?: string; readonly name?: string };
  /** The parts of a composite product, or the variant inside a pack. */
  readonly children?: readonly ProductVariant[];
  /** If this variant is inside a pack, the SKU and the ID of the pack. */
  readonly packSku?: string;
  readonly packId?: number;
  /** The stock and prices. The list has a single entry, for the location of the sale. */
  readonly ProductVariantToStockLocations?: readonly StockRow[];
  readonly VariantExtraLocations?: readonly ExtraLocation[];
  readonly VariantToPackages?: readonly PackageLink[];
  /**
   * The composite products that contain this variant. `rate` is the number of units of this variant in one composite
   * product. For example, it is 2 if a gift box contains two of these mugs.
   */
  readonly VariantToComposites?: readonly { readonly rate?: number | null }[];
  readonly promotion?: RecordedPromotion | null;
  readonly Ecards?: readonly { readonly id: number; readonly code: string }[];
  readonly CustomFieldsData?: readonly CustomFieldData[];
}

export type VariantType = 'child' | 'package' | 'composite';

/**
 * The stock and prices of a variant at one location. The merchant's settings say whether the prices and the cost
 * include tax.
 */
export interface StockRow {
  readonly id?: number;
  readonly stockLocationId?: number;
  readonly quantity?: number;
  readonly retailPrice?: number | string;
  readonly wholeSalePrice?: number | string;
  readonly cost?: number | string;
  readonly taxId?: number | null;
  readonly Tax?: Tax | null;
  readonly VariantToTracks?: readonly StockTrack[];
}

export type PriceField = 'retailPrice' | 'wholeSalePrice' | 'cost';

/** A serial number or a batch in stock. */
export interface StockTrack {
  readonly id?: number;
  readonly trackNo: string;
  readonly quantity: number;
  readonly issueDate?: string | null;
  readonly expiryDate?: string | null;
}

export interface Tax {
  readonly id: number;
  /** The tax rate in percent. */
  readonly rate: number;
  readonly name?: string;
}

export interface ExtraLocation {
  readonly extraId: number;
  readonly name?: string;
  readonly Extra?: {
    readonly name?: string;
    /** If the extra is linked to a product, each sold extra takes `rate` units of this product from stock. */
    readonly rate?: number | null;
    readonly hasOtherProduct?: boolean;
    readonly productVariantId?: number | null;
    readonly ProductVariant?: ProductVariant;
  };
}

export interface PackageLink {
  /** How many units one pack contains. */
  readonly rate: number;
  readonly packageVariantId?: number;
  readonly parentSku?: string;
  readonly ProductVariant?: ProductVariant;
}

/** A promotion that is stored with a variant or with an invoice row. */
export interface RecordedPromotion {
  readonly id: number | string;
  readonly name?: string;
  readonly type?: string;
  readonly discountType?: string | null;
  readonly amount?: number | string | null;
}
