import { VariantType } from '../core/app-constants';
import type { ProductVariant } from './variant-types';

/** 1 for everything that isn't a pack. */
export function unitsPerPack({ type, VariantToPackages: packs }: ProductVariant): number {
  return (type === VariantType.Package && packs?.[0]?.rate) || 1;
}
