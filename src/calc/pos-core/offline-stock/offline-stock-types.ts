import type { VariantTypesConstant } from '../enums/offline-pos-enums';

/** Units of one variant that leave a location's stock. */
export interface StockQuantityUpdate {
  productVariantId: number;
  quantityChanged: number;
  stockLocationId: number;
  /** Tells how the update is expanded: a package and a composite hold no stock of their own. */
  variantType?: VariantTypesConstant;
  /** The sold line's variant, for an extra too. */
  variantToInvoiceId: number;
  /** This and the next two are absent from an extra's update. */
  variantDetails?: StockVariantDetail[];
  ecards?: StockECard[];
  variantToTracks?: StockTrack[];
}

/** What one unit of a package or composite takes from another variant's stock. */
export interface StockVariantDetail {
  productVariantId: number;
  rate: number;
  /** The part of a composite; `productVariantId` and `rate` give the content of one that is a package. */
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
