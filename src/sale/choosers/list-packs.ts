import { VariantType } from '../../core/app-constants';
import type { CatalogProduct, ProductVariant } from '../../products/variant-types';
import type { ChosenItem } from '../cart/adding/sell-item';
import { buildPackageLine } from '../cart/adding/to-sell-item';

/** Returns the packs that contain the given unit, such as a six-pack and a crate for a single bottle. */
export function listPacks(unit: ProductVariant, product: CatalogProduct): ChosenItem[] {
  const packIds = new Set(unit.VariantToPackages?.map(({ packageVariantId }) => packageVariantId));
  return product.ProductVariants.filter(
    ({ id, type }) => type === VariantType.Package && packIds.has(id),
  ).map((pack) => buildPackageLine(pack, product));
}
