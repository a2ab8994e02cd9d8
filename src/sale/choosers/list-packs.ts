import { VariantType } from '../../core/app-constants';
import type { CatalogProduct, ProductVariant } from '../../products/variant-types';
import type { ChosenItem } from '../cart/adding/sell-item';
import { buildPackageLine } from '../cart/adding/to-sell-item';

/** Returns the packs that contain the given unit. For a single bottle, these could be a six-pack and a crate. */
export function listPacks(unit: ProductVariant, product: CatalogProduct): ChosenItem[] {
  const packIds = new Set(unit.VariantToPackages?.map(({ packageVariantId }) => packageVariantId));
  return product.ProductVariants.filter(
    ({ id, type }) => type === VariantType.Package && packIds.has(id),
  ).map((pack) => buildPackageLine(pack, product));
}
