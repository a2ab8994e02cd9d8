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
  /** What one composite holds. */
  readonly parts: readonly { readonly id: number; readonly variantId: number; readonly rate: number }[];
  readonly pictureUrl: string | null;
  /** Units before their packs. */
  readonly variantIds: readonly number[];
}

/** What is sold and scanned. Its stock rows name the locations that carry it. */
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
  /** False: stock isn't counted. */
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
  /** For packs: the unit inside and how many of it. */
  readonly pack?: { readonly id: number; readonly unitId: number; readonly rate: number };
  readonly extras: readonly OfferedExtra[];
  readonly eCards: { readonly id: number; readonly code: string; isSold: boolean }[];
}

/** All prices and costs without tax. */
export interface StockRow {
  readonly locationId: number;
  /** Counted by hand only for plain goods: tracks, codes, packs and composites are counted from what they hold. */
  quantity: number;
  readonly initialQuantity: number;
  retailPrice: number;
  wholesalePrice: number;
  cost: number;
  readonly taxId: number;
  readonly tracks: Track[];
}

/** A serial number (1 in stock, 0 sold) or a batch. */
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
  /** Units of its own product that one extra uses. */
  readonly rate: number;
  readonly variantId: number | null;
}

export interface OfferedExtra {
  readonly id: number;
  readonly extraId: number;
  readonly locationId: number;
  /** Without tax. */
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

/** The fields that devices read, under their names, and the locations where it holds (none named: everywhere). */
export interface Promotion {
  readonly id: number;
  readonly name: string;
  readonly type: 'simple' | 'conditional';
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
