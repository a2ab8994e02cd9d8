import { VariantType } from '../../core/app-constants';
import { ProductType } from '../../core/app-enums';

/** The values that the cashier enters for a new product. */
export interface QuickProduct {
  readonly name: string;
  readonly sku: string;
  /**
   * The price of one unit, for both retail and wholesale. The merchant's settings decide whether this price includes
   * tax.
   */
  readonly retailPrice: number;
}

/** What the app fills in when the cashier creates a new product: the locations that sell the product, and its tax. */
export interface QuickProductDefaults {
  readonly locationIds: readonly number[];
  /** The ID of the merchant's default tax. `undefined` if the merchant has none. */
  readonly taxId: number | undefined;
}

/**
 * Creates the request for a new product with a single variant. All locations sell the product, and the app doesn't keep
 * track of its stock.
 */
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
