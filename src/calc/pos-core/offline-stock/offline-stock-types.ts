import type { VariantTypesConstant } from '../enums/offline-pos-enums';

/** The number of units of one variant that a sale takes from the stock of a location. */
export interface StockQuantityUpdate {
  productVariantId: number;
  quantityChanged: number;
  stockLocationId: number;
  /**
   * The type of the variant. Packages and composite products have no stock of their own, so the stock of their content
   * is lowered instead.
   */
  variantType?: VariantTypesConstant;
  /** The ID of the variant that is sold on the line, even if this update is for an extra of the line. */
  variantToInvoiceId: number;
  /** The three lists below are missing if the update is for an extra. */
  variantDetails?: StockVariantDetail[];
  ecards?: StockECard[];
  variantToTracks?: StockTrack[];
}

/** A variant inside a package or a composite product. `rate` says how many units of this variant are inside. */
export interface StockVariantDetail {
  productVariantId: number;
  rate: number;
  /**
   * Only set for a part of a composite product. If this part is a package, the inner `productVariantId` and `rate` say
   * which variant the package contains, and how many units of it.
   */
  productVariant?: { id: number; type: string; productVariantId?: number; rate?: number };
}

export interface StockECard {
  id: number;
  code: string;
  productVariantId: number;
  variantToInvoiceEcardId: number;
  isSold?: boolean;
}

export interface StockTrack {
  id: number;
  trackNo: string;
  quantity: number;
  expiryDate: Date;
  issueDate: Date;
  supplierId: number;
  variantToInvoiceTrackId: number;
}
