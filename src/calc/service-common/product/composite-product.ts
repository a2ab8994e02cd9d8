import { PackageProduct } from './package-product';
import { compositeStock } from './product-arithmetic';
import type { ProductChange, ProductModel, VariantStockChange } from './variant-stock-change';

export interface Composite {
  readonly id: number;
  readonly productToComposite: readonly {
    readonly rate?: number | null;
    readonly variantToLocation: readonly { readonly stockLocationId: number; readonly quantity: number }[];
  }[];
}

/**
 * A product that is put together from other products, such as a gift basket. It has no stock of its own, so a sale
 * reduces the stock of its parts. A part can also be a pack, such as a six-pack.
 */
export class CompositeProduct implements ProductModel {
  /**
   * Returns how many units of a composite product can be made from the stock of its parts at each location. The keys
   * have the form "<composite ID>-<location ID>".
   */
  static calculateCompositeQuantity({ id, productToComposite }: Composite): Record<string, number> {
    const parts = new Map<string, { quantity: number; rate?: number | null }[]>();
    for (const { rate, variantToLocation } of productToComposite) {
      for (const { stockLocationId, quantity } of variantToLocation) {
        const key = `${id}-${stockLocationId}`;
        parts.set(key, [...(parts.get(key) ?? []), { quantity, rate }]);
      }
    }
    return Object.fromEntries([...parts].map(([key, held]) => [key, compositeStock(held)]));
  }

  getVariantQuantityAndCostOfProduct<T extends VariantStockChange>({
    variant,
    variantDetails = [],
  }: ProductChange<T>): T[] {
    return variantDetails.flatMap(({ productVariantId, rate, productVariant }) => {
      if (!productVariant) {
        throw new Error('Product Variant type is required in case of composite product');
      }
      const part = {
        ...variant,
        productVariantId,
        quantityChanged: rate * variant.quantityChanged,
        newCost: undefined,
      };
      if (productVariant.type !== 'package') return part;
      const { productVariantId: contentId, rate: contentRate } = productVariant;
      if (contentId === undefined || contentRate === undefined) return part;
      return new PackageProduct().getVariantQuantityAndCostOfProduct({
        variant: part,
        variantDetails: [{ productVariantId: contentId, rate: contentRate }],
      });
    });
  }
}
