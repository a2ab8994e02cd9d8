import type { PromotionTypeConstant } from '../../src/calc/pos-core/enums/offline-pos-enums';

export interface Product {
  readonly id: number;
  readonly name: string;
  readonly type: 'simple' | 'variable' | 'composite' | 'ecard' | 'eproduct';
  readonly categoryId: number | null;
  readonly options: readonly {
    readonly id: number;
    readonly option: string;
    readonly values: readonly string[];
  }[];
  /** On composites: the variants that one composite contains; `rate` is their quantity. */
  readonly parts: readonly { readonly id: number; readonly variantId: number; readonly rate: number }[];
  readonly pictureUrl: string | null;
  /** Units come before the packs that contain them. */
  readonly variantIds: readonly number[];
}

/**
 * A variant is what the shop sells and scans, such as a shirt in one size and colour. Its stock rows name the locations
 * that sell the variant.
 */
export interface Variant {
  readonly id: number;
  readonly productId: number;
  readonly name: string;
  readonly sku: string;
  readonly barCode: string | null;
  readonly type: 'child' | 'package' | 'composite';
  readonly trackType: 'serial' | 'batch' | null;
  readonly isSellable: boolean;
  readonly isWeightedScale: boolean;
  /** `false` means that the stock of the variant isn't counted. */
  readonly manageStockLevel: boolean;
  readonly attributes: readonly {
    readonly optionId: number;
    readonly option: string;
    readonly value: string;
  }[];
  readonly pictureUrl: string | null;
  readonly createdAt: string;
  updatedAt: string;
  readonly stock: readonly StockRow[];
  /** On packs: the variant inside the pack, and how many of them (`rate`). */
  readonly pack?: { readonly id: number; readonly unitId: number; readonly rate: number };
  readonly extras: readonly OfferedExtra[];
  readonly eCards: { readonly id: number; readonly code: string; isSold: boolean }[];
}

/** The stock and the prices of a variant at one location. All prices and costs are without tax. */
export interface StockRow {
  readonly locationId: number;
  /**
   * Used for plain products only. The stock of tracked products, gift cards, packs and composites is computed from
   * their contents.
   */
  quantity: number;
  readonly initialQuantity: number;
  retailPrice: number;
  wholesalePrice: number;
  cost: number;
  readonly taxId: number;
  readonly tracks: Track[];
}

/** A serial number, with quantity 1 if in stock and 0 if sold, or a batch. */
export interface Track {
  readonly id: number;
  readonly trackNo: string;
  quantity: number;
  readonly issueDate: string | null;
  readonly expiryDate: string | null;
}

export interface Extra {
  readonly id: number;
  readonly name: string;
  /** How many units of `variantId` one extra takes from the stock. */
  readonly rate: number;
  readonly variantId: number | null;
}

export interface OfferedExtra {
  readonly id: number;
  readonly extraId: number;
  readonly locationId: number;
  /** The price without tax. */
  price: number;
}

export interface Category {
  readonly id: number;
  readonly name: string;
  readonly parentId: number | null;
}

export interface Layout {
  readonly id: number;
  readonly type: 'Customized' | 'Classic';
  readonly hasSearchBox: boolean;
  readonly tiles: readonly Tile[];
}

export interface Tile {
  readonly id: number;
  readonly name: string;
  readonly seq: number;
  readonly categoryId?: number;
  readonly parentCategoryId?: number;
  readonly productIds: readonly number[];
}

/**
 * A promotion with the field names that devices expect, and the locations where it is valid. An empty list of locations
 * means all of them.
 */
export interface Promotion {
  readonly id: number;
  readonly name: string;
  readonly type: PromotionTypeConstant;
  readonly discountType: 'fixed' | 'percentage' | 'free_product';
  readonly amount: number;
  readonly quantity: number;
  readonly y?: {
    readonly quantity: number;
    readonly isAll: 0 | 1;
    readonly itemType: 'product' | 'category';
    readonly itemIds: readonly number[];
  };
  readonly itemType: 'product' | 'category';
  readonly itemIds: readonly number[];
  readonly isAll: 0 | 1;
  readonly startDate: string;
  readonly endDate: string | null;
  readonly locationIds: readonly number[];
}

export interface CatalogueSeed {
  readonly products: readonly Product[];
  readonly variants: readonly Variant[];
  readonly extras: readonly Extra[];
  readonly categories: readonly Category[];
  readonly layouts: readonly Layout[];
  readonly promotions: readonly Promotion[];
}
