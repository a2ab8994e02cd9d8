import type { OfflineProductVariant } from '../../../products/variant-types';

/**
 * Returns the IDs of the variants inside a variant: its extras, the single unit of a pack such as a six-pack, and the
 * parts of a composite product such as a gift basket.
 */
export function relatedIds({
  product,
  variantExtraLocations,
  variantToPackages,
}: OfflineProductVariant): number[] {
  return [
    ...variantExtraLocations.flatMap(({ extra }) => extra.productVariantId ?? []),
    ...variantToPackages.map(({ productVariantId }) => productVariantId),
    ...product.variantToComposites.map(({ productVariantId }) => productVariantId),
  ];
}

/**
 * Adds the full data of a variant's extras and parts to the variant, and then does the same for each of these extras
 * and parts. The database stores each variant separately, with only the IDs of its extras and parts. If A and B are
 * extras of each other, the A inside B gets no extras. Otherwise, the nesting would never end.
 */
export function linkVariants(
  top: OfflineProductVariant,
  variants: ReadonlyMap<number, OfflineProductVariant>,
): OfflineProductVariant {
  const distances = new Map([[top.id, 0]]);
  const nearestFirst = [top];
  for (const row of nearestFirst) {
    const distance = (distances.get(row.id) ?? 0) + 1;
    for (const id of relatedIds(row)) {
      const related = variants.get(id);
      if (!related || distances.has(id)) continue;
      distances.set(id, distance);
      nearestFirst.push(related);
    }
  }

  const linked = new Map<number, OfflineProductVariant>();
  for (const row of nearestFirst.toReversed()) {
    linked.set(
      row.id,
      withRelatives(row, (id, plain) => {
        const isFurther = (distances.get(id) ?? 0) > (distances.get(row.id) ?? 0);
        const related = variants.get(id);
        return isFurther ? linked.get(id) : related && { ...related, ...plain };
      }),
    );
  }
  return linked.get(top.id) ?? top;
}

function withRelatives(
  row: OfflineProductVariant,
  relative: (id: number, plain?: Partial<OfflineProductVariant>) => OfflineProductVariant | undefined,
): OfflineProductVariant {
  return {
    ...row,
    variantExtraLocations: row.variantExtraLocations.map((location) => {
      const { productVariantId: id } = location.extra;
      const productVariant = id ? relative(id, { variantExtraLocations: [] }) : undefined;
      return { ...location, extra: { ...location.extra, productVariant } };
    }),
    variantToPackages: row.variantToPackages.map((link) => ({
      ...link,
      productVariant: relative(link.productVariantId, { variantToPackages: [] }),
    })),
    product: {
      ...row.product,
      variantToComposites: row.product.variantToComposites.map((part) => ({
        ...part,
        productVariant: relative(part.productVariantId),
      })),
    },
  };
}
