import { VariantType } from '../core/app-constants';
import type { ProductVariant } from './variant-types';

/** Returns how many units one pack contains, or 1 if the variant isn't a pack. */
export function unitsPerPack({ type, VariantToPackages: packs }: ProductVariant): number {
  return (type === VariantType.Package && packs?.[0]?.rate) || 1;
}
