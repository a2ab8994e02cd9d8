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
  /** Only for sets: the products in the set. `rate` is the number of units of a product in one set. */
  readonly parts: readonly { readonly id: number; readonly variantId: number; readonly rate: number }[];
  readonly pictureUrl: string | null;
  /** When the cashier taps the product, the app may sell its first variant. So this variant must not be a pack. */
  readonly variantIds: readonly number[];
}

/** A version of a product, such as a shirt in one size and colour. */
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
  /** Locations that aren't in this list don't sell the variant. */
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
   * To read the stock, use `Catalogue.quantityAt`. For packs, gift cards and some other variants, this field has no
   * meaning.
   */
  quantity: number;
  readonly initialQuantity: number;
  retailPrice: number;
  wholesalePrice: number;
  cost: number;
  readonly taxId: number;
  readonly tracks: Track[];
}

/** A serial number or a batch. `quantity` is the number of units in stock: 0 or 1 for a serial number. */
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
