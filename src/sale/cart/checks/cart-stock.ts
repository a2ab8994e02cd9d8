import { VariantType } from '../../../core/app-constants';
import { ProductType } from '../../../core/app-enums';
import { PrecisionMath } from '../../../core/money/precision-math';
import { getAvailableQuantity, type SellingPoint } from '../../../products/stock/stock-availability';
import type { RelatedVariant } from '../../../products/variant-types';
import type { CartLine } from '../cart-line';

const { add, subtract, multiply, divide } = PrecisionMath;

export type StockedLine = Pick<CartLine, 'variant' | 'quantity' | 'extras'>;

/**
 * A variant whose stock is reduced when a cart line is sold. This can be the sold product itself, the content of a
 * pack, a part of a composite product, or an extra.
 */
interface StockUse {
  readonly variantId: number;
  /** `undefined` if the app hasn't loaded this variant, but only the pack or composite product that contains it. */
  readonly name: string | undefined;
  /**
   * How many units are taken from the stock for each sold unit of the cart line, for example 6 for a pack of 6 bottles.
   */
  readonly rate: number;
  readonly inStock: number;
}

/** The stock that runs out first if more and more units of a cart line are sold. */
interface ScarceStock {
  /** How many units of the line can be sold. */
  readonly most: number;
  /** The name of the product that runs out: the sold product itself, a part of it, or an extra. */
  readonly name: string;
  /** How many units of the product `name` are left for this line. `undefined` if this isn't known. */
  readonly left: number | undefined;
}

/**
 * Returns how many units of a line can be sold if all other lines are sold, too. The other lines may need the same
 * stock, for example because they contain the same product in packs.
 */
export function countAvailableFor(
  line: StockedLine,
  others: readonly StockedLine[],
  register: SellingPoint,
): number {
  return findScarceStock(line, others, register)?.most ?? Infinity;
}

/**
 * Finds the stock that limits how many units of a line can be sold if all other lines are sold, too. Returns
 * `undefined` if no stock limits the line.
 */
export function findScarceStock(
  line: StockedLine,
  others: readonly StockedLine[],
  register: SellingPoint,
): ScarceStock | undefined {
  const taken = new Map<number, number>();
  const inStock = new Map<number, number>();
  const needed = usedByLine(line, register);
  const recordStock = ({ variantId, inStock: known }: StockUse) =>
    // The cart lines can disagree about the stock of a product. If there are 15 bottles, a line with packs of 6 only
    // counts the two full packs, so 12 bottles. A line with single bottles counts all 15. The higher number is correct.
    inStock.set(variantId, Math.max(known, inStock.get(variantId) ?? -Infinity));
  needed.forEach(recordStock);
  for (const other of others) {
    for (const used of usedByLine(other, register)) {
      recordStock(used);
      taken.set(used.variantId, add(taken.get(used.variantId), multiply(used.rate, other.quantity)));
    }
  }

  const ratesById = Map.groupBy(needed, ({ variantId }) => variantId);
  const limits = Array.from(ratesById, ([id, used]) => {
    const rate = used.reduce((sum, one) => add(sum, one.rate), 0);
    const left = subtract(inStock.get(id), taken.get(id));
    const name = used.find((one) => one.name !== undefined)?.name;
    return {
      most: divide(left, rate),
      name: name ?? line.variant.name,
      left: name === undefined ? undefined : left,
    };
  });
  return limits.toSorted((one, other) => one.most - other.most)[0];
}

function usedByLine({ variant, extras }: StockedLine, register: SellingPoint): StockUse[] {
  return [
    ...usedBy(variant, register),
    ...extras.flatMap(({ quantity, extra: { hasOtherProduct, ProductVariant: own, rate } }) =>
      hasOtherProduct && own && quantity > 0
        ? times(multiply(quantity, rate || 1), usedBy(own, register))
        : [],
    ),
  ];
}

function usedBy(variant: RelatedVariant, register: SellingPoint): StockUse[] {
  const { id: variantId, name } = variant;
  // A composite product has no stock of its own, so return the stock of its parts.
  if (variant.type === VariantType.Composite) {
    return (variant.Product?.VariantToComposites ?? []).flatMap(
      ({ rate, productVariantId, ProductVariant: part }) =>
        times(
          rate || 1,
          part
            ? usedBy(part, register)
            : [{ variantId: productVariantId, name: undefined, rate: 1, inStock: 0 }],
        ),
    );
  }
  // Selling a digital gift card uses up one of its codes. The stock is therefore the number of unsold codes, even if
  // the app doesn't track this product's stock.
  if (variant.Product?.type === ProductType.ECARD) {
    const unsold = (variant.Ecards ?? []).filter(({ isSold }) => !isSold);
    return [{ variantId, name, rate: 1, inStock: unsold.length }];
  }
  if (!variant.manageStockLevel) return [];
  const inStock = getAvailableQuantity(register, variant);
  const content = variant.type === VariantType.Package ? variant.VariantToPackages?.[0] : undefined;
  if (!content) return [{ variantId, name, rate: 1, inStock }];

  const rate = content.rate || 1;
  // Calculate how many units are in stock. If a pack has serial numbers or batches, `inStock` already counts units.
  // Otherwise, it counts whole packs, so convert it to units. Then use the stock recorded for single units if that is
  // higher, because it also includes units that don't fill a whole pack.
  const units = variant.trackType
    ? inStock
    : Math.max(multiply(inStock, rate), getAvailableQuantity(register, content.ProductVariant));
  return [{ variantId: content.productVariantId, name: content.ProductVariant?.name, rate, inStock: units }];
}

function times(count: number, used: readonly StockUse[]): StockUse[] {
  return used.map((one) => ({ ...one, rate: multiply(one.rate, count) }));
}
