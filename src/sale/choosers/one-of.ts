/*
 * Turns a variant into a `ChosenItem`: a package goes through `buildPackageLine`, and any other
 * type becomes a quantity of 1 with no extras.
 */
import { VariantType } from '../../core/app-constants';
import type { CatalogProduct, ProductVariant } from '../../products/variant-types';
import type { ChosenItem } from '../cart/adding/sell-item';
import { buildPackageLine } from '../cart/adding/to-sell-item';

/** One unit or one pack, nothing chosen yet. */
export function oneOf(variant: ProductVariant, product: CatalogProduct): ChosenItem {
  return variant.type === VariantType.Package
    ? buildPackageLine(variant, product)
    : { variant, quantity: 1, extras: [] };
}
