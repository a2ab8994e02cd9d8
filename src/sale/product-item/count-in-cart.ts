import type { TileCounter } from '../../components/products/product-tile-component';
import { VariantType } from '../../core/app-constants';
import { PrecisionMath } from '../../core/money/precision-math';
import type { CartLine } from '../cart/cart-line';

type CountedLine = Pick<CartLine, 'quantity' | 'variant'>;

/**
 * Returns the numbers that the product tiles show: how many single units and how many packs of each product are in the
 * cart. The keys are product IDs.
 */
export function countInCart(lines: readonly CountedLine[]): ReadonlyMap<number, readonly TileCounter[]> {
  const counted = new Map<number, readonly TileCounter[]>();
  for (const line of lines) {
    const { productId } = line.variant;
    counted.set(productId, countIn(counted.get(productId) ?? [], line));
  }
  return counted;
}

function countIn(counters: readonly TileCounter[], { quantity, variant }: CountedLine): TileCounter[] {
  const isPack = variant.type === VariantType.Package;
  const own = counters.find((counter) => counter.isPack === isPack);
  const others = counters.filter((counter) => counter !== own);
  const counted = {
    isPack,
    rateCount: own?.rateCount ?? (isPack ? rateOf(variant) : 1),
    quantityCount: PrecisionMath.add(own?.quantityCount, quantity),
  };
  return isPack ? [...others, counted] : [counted, ...others];
}

function rateOf({ id, VariantToPackages: links = [] }: CartLine['variant']): number {
  return links.find(({ packageVariantId }) => packageVariantId === id)?.rate ?? 1;
}
