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
  /**
   * The ID of the variant on the cart line. For extra cheese on a burger, this is the ID of the burger, and
   * `productVariantId` is the ID of the cheese.
   */
  variantToInvoiceId: number;
  /** This list and the next two are missing if the update is for an extra, such as extra cheese on a burger. */
  variantDetails?: StockVariantDetail[];
  ecards?: StockECard[];
  variantToTracks?: StockTrack[];
}

/** A variant inside a package or a composite product. `rate` says how many units of this variant are inside. */
export interface StockVariantDetail {
  productVariantId: number;
  rate: number;
  /**
   * Only set for a part of a composite product. If the part is a package, such as a box of 6 cans, `id` is the ID of
   * the box, `productVariantId` is the ID of a can, and `rate` is 6.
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
