import { VariantType } from '../../core/app-constants';
import type { CatalogProduct, ProductVariant } from '../../products/variant-types';
import type { ChosenItem } from '../cart/adding/sell-item';
import { buildPackageLine } from '../cart/adding/to-sell-item';

/**
 * Creates a `ChosenItem` for one unit or one pack, without extras. The caller can then add extras and serial numbers.
 */
export function chooseOne(variant: ProductVariant, product: CatalogProduct): ChosenItem {
  return variant.type === VariantType.Package
    ? buildPackageLine(variant, product)
    : { variant, quantity: 1, extras: [] };
}
