import type { CustomFieldData } from '../pos-invoice/custom-field-data';

/** A variant as the back end's own records hold it: what it is made of stands in `children`. */
export interface ProductVariant {
  readonly id: number;
  readonly sku: string;
  readonly name?: string | null;
  readonly type: VariantType;
  readonly trackType?: string | null;
  readonly isWeightedScale?: boolean;
  /** False: stock isn't counted. */
  readonly manageStockLevel?: boolean;
  readonly Product?: { readonly type?: string; readonly name?: string };
  /** Parts of a composite, or the unit in a package. */
  readonly children?: readonly ProductVariant[];
  /** On the unit in a package: the package that it was loaded for. */
  readonly packSku?: string;
  readonly packId?: number;
  /** Only the first row is read: the caller asks for the location's. */
  readonly ProductVariantToStockLocations?: readonly StockRow[];
  readonly VariantExtraLocations?: readonly ExtraLocation[];
  readonly VariantToPackages?: readonly PackageLink[];
  /** On a part: how much of it one composite takes. */
  readonly VariantToComposites?: readonly { readonly rate?: number | null }[];
  readonly promotion?: RecordedPromotion | null;
  readonly Ecards?: readonly { readonly id: number; readonly code: string }[];
  readonly CustomFieldsData?: readonly CustomFieldData[];
}

export type VariantType = 'child' | 'package' | 'composite';

/** Prices and cost are as the merchant keeps them, with or without tax. */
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

/** A serial number or a batch. */
export interface StockTrack {
  readonly id?: number;
  readonly trackNo: string;
  readonly quantity: number;
  readonly issueDate?: string | null;
  readonly expiryDate?: string | null;
}

export interface Tax {
  readonly id: number;
  /** Percent. */
  readonly rate: number;
  readonly name?: string;
}

export interface ExtraLocation {
  readonly extraId: number;
  readonly name?: string;
  readonly Extra?: {
    readonly name?: string;
    /** Units of its own product that one extra uses. */
    readonly rate?: number | null;
    readonly hasOtherProduct?: boolean;
    readonly productVariantId?: number | null;
    readonly ProductVariant?: ProductVariant;
  };
}

export interface PackageLink {
  /** Units in one package. */
  readonly rate: number;
  readonly packageVariantId?: number;
  readonly parentSku?: string;
  readonly ProductVariant?: ProductVariant;
}

/** A promotion as a line or a variant carries it. */
export interface RecordedPromotion {
  readonly id: number | string;
  readonly name?: string;
  readonly type?: string;
  readonly discountType?: string | null;
  readonly amount?: number | string | null;
}
