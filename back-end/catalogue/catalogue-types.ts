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
  /**
   * The products in a set, such as a gift set. For each of these products, `rate` is the number of units in one set.
   * Empty if the product isn't a set.
   */
  readonly parts: readonly { readonly id: number; readonly variantId: number; readonly rate: number }[];
  readonly pictureUrl: string | null;
  /**
   * The IDs of the product's variants. The first one must be a single unit, not a pack: if the product has no options,
   * such as size or colour, a tap on it adds the first variant to the cart.
   */
  readonly variantIds: readonly number[];
}

/**
 * A variant is a version of a product, such as a shirt in one size and colour. Each variant has its own SKU. A location
 * sells a variant only if the variant's `stock` has a row for this location.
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
  /** `false` if the shop doesn't count the stock of this variant. Any quantity of the variant can then be sold. */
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
  /**
   * Only for packs: `unitId` is the ID of the variant inside the pack, and `rate` is the number of units in the pack.
   */
  readonly pack?: { readonly id: number; readonly unitId: number; readonly rate: number };
  readonly extras: readonly OfferedExtra[];
  readonly eCards: { readonly id: number; readonly code: string; isSold: boolean }[];
}

/** The stock and the prices of a variant at one location. All prices and costs are without tax. */
export interface StockRow {
  readonly locationId: number;
  /**
   * The number of units in stock. For packs, sets, gift cards, and variants with serial numbers or batches, this field
   * is ignored, and `Catalogue.quantityAt` calculates the stock.
   */
  quantity: number;
  readonly initialQuantity: number;
  retailPrice: number;
  wholesalePrice: number;
  cost: number;
  readonly taxId: number;
  readonly tracks: Track[];
}

/**
 * A serial number or a batch. `quantity` is the number of units in stock. The `quantity` of a serial number is 1 until
 * the unit is sold, and then 0.
 */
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
  /**
   * If the extra is also a product, such as a cola with a burger, each sold extra takes `rate` units of the variant
   * `variantId` from stock.
   */
  readonly rate: number;
  readonly variantId: number | null;
}

export interface OfferedExtra {
  readonly id: number;
  readonly extraId: number;
  readonly locationId: number;
  /** The price of one extra at this location, without tax. */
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
  /** The locations where the promotion is valid. The list is empty if the promotion is valid at all locations. */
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
