import type { VariantTypesConstant } from '../enums/offline-pos-enums';

/** The number of units of one variant that a sale takes from the stock of a location. */
export interface StockQuantityUpdate {
  productVariantId: number;
  quantityChanged: number;
  stockLocationId: number;
  /**
   * The type of the variant. It decides which stock a sale reduces: packs and composite products have no stock of their
   * own, so the stock of the products inside them is reduced instead.
   */
  variantType?: VariantTypesConstant;
  /**
   * The ID of the variant on the cart line. For extra cheese on a burger, this is the ID of the burger, and
   * `productVariantId` is the ID of the cheese.
   */
  variantToInvoiceId: number;
  /**
   * The products inside a pack or a composite product. Missing if this stock update is for an extra, such as extra
   * cheese on a burger. The same is true of `ecards` and `variantToTracks`.
   */
  variantDetails?: StockVariantDetail[];
  ecards?: StockECard[];
  variantToTracks?: StockTrack[];
}

/** A variant inside a pack or a composite product. `rate` says how many units of this variant are inside. */
export interface StockVariantDetail {
  productVariantId: number;
  rate: number;
  /**
   * The variant that a composite product contains. Only set if this entry describes a part of a composite product. If
   * the part is a pack, such as a box of 6 cans, `id` is the box, `productVariantId` is a can, and `rate` is 6.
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
