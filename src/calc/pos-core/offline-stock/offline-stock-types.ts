import type { VariantTypesConstant } from '../enums/offline-pos-enums';

/** The number of units of one variant that a sale takes from the stock of a location. */
export interface StockQuantityUpdate {
  productVariantId: number;
  quantityChanged: number;
  stockLocationId: number;
  /**
   * Decides whose stock is lowered: packages and composite products have no stock of their own, so the stock of their
   * content is lowered instead.
   */
  variantType?: VariantTypesConstant;
  /** The variant of the sold line, even if this update is for one of its extras. */
  variantToInvoiceId: number;
  /** Updates for extras have no `variantDetails`, `ecards` and `variantToTracks`. */
  variantDetails?: StockVariantDetail[];
  ecards?: StockECard[];
  variantToTracks?: StockTrack[];
}

/** How many units of another variant one unit of a package or composite product takes from stock. */
export interface StockVariantDetail {
  productVariantId: number;
  rate: number;
  /** The part of a composite product. If the part is a package, `productVariantId` and `rate` describe its content. */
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
