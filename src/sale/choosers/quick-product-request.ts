import { VariantType } from '../../core/app-constants';
import { ProductType } from '../../core/app-enums';

/** What a cashier tells of a new product. */
export interface QuickProduct {
  readonly name: string;
  readonly sku: string;
  /** as the merchant sells, with or without tax; wholesale customers pay it as well */
  readonly retailPrice: number;
}

/** Where a new product is sold, and with which tax. */
export interface QuickProductDefaults {
  readonly locationIds: readonly number[];
  /** absent while the merchant has no default tax */
  readonly taxId: number | undefined;
}

/** A product of one variant, sold at every location; its stock isn't counted. */
export function quickProductRequest(
  { name, sku, retailPrice }: QuickProduct,
  { locationIds, taxId }: QuickProductDefaults,
) {
  return {
    deletedVariant: [],
    ProductVariants: [
      {
        Extras: [],
        type: VariantType.Child,
        name,
        description: null,
        isPurchasable: true,
        isSellable: true,
        isPackgable: false,
        isTaxable: true,
        rate: 0,
        ProductVariantToStockLocations: locationIds.map((stockLocationId) => ({
          id: null,
          stockLocationId,
          buyPrice: 0,
          initialQuantity: 0,
          quantity: 0,
          retailPrice,
          taxId,
          wholeSalePrice: retailPrice,
          cost: 0,
          initialCost: 0,
        })),
        VariantToPackages: [],
        sku,
        barCode: null,
        isWeightedScale: false,
        categoryId: null,
        supplierId: null,
        brandId: null,
        manageStockLevel: false,
      },
    ],
    productImages: [],
    type: ProductType.SIMPLE,
    name,
    categoryId: null,
    brandId: null,
    description: null,
    supplierId: null,
  };
}
