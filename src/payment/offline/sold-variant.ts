import type { ProductVariant as CalculatedVariant } from '../../calc/service-common/product/product-variant';
import { VariantType } from '../../core/app-constants';
import type {
  OfflineProductVariant,
  ProductVariant,
  RelatedOfflineVariant,
  RelatedVariant,
} from '../../products/variant-types';

/**
 * A sold product variant, with its stock and extras at the location of the sale. `children` contains the parts of a
 * composite product. For a pack of several units, `children` contains the variant of a single unit.
 */
export type SoldVariant = ProductVariant & Pick<CalculatedVariant, 'children'>;

export function toSoldVariant(row: OfflineProductVariant, stockLocationId: number): SoldVariant {
  const { product } = row;
  const variant = toRelated(row, stockLocationId);
  return {
    ...variant,
    Product: { ...product, ...variant.Product },
    children: childrenOf(row, stockLocationId),
  };
}

function toRelated(row: RelatedOfflineVariant, stockLocationId: number): RelatedVariant {
  const isHere = (place: { readonly stockLocationId: number }) => place.stockLocationId === stockLocationId;
  const {
    product,
    productVariantToStockLocations: places,
    variantExtraLocations: offers,
    variantToPackages: links,
    ecards = [],
    ...variant
  } = row;
  const relative = (related?: RelatedOfflineVariant) => related && toRelated(related, stockLocationId);
  return {
    ...variant,
    Product: {
      ...product,
      VariantToComposites: product.variantToComposites?.map(({ productVariant, ...part }) => ({
        ...part,
        ProductVariant: relative(productVariant),
      })),
    },
    ProductVariantToStockLocations: places.filter(isHere).map(({ tax: _, variantToTracks, ...place }) => ({
      ...place,
      VariantToTracks: variantToTracks,
    })),
    VariantExtraLocations: offers.filter(isHere).map(({ extra: { productVariant, ...extra }, ...offer }) => ({
      ...offer,
      Extra: { ...extra, ProductVariant: relative(productVariant) },
    })),
    VariantToPackages: links.map(({ productVariant, ...link }) => ({
      ...link,
      ProductVariant: relative(productVariant),
    })),
    Ecards: ecards.filter(({ isSold }) => !isSold),
  };
}

/** Returns the parts of a composite product. For a pack of several units, returns the variant of the single unit. */
function childrenOf(row: OfflineProductVariant, stockLocationId: number): CalculatedVariant[] {
  if (row.type === VariantType.Package) {
    return row.variantToPackages.slice(0, 1).flatMap(({ productVariant: unit, rate }) => {
      if (!unit) return [];
      const inside = { rate, packageVariantId: row.id, parentSku: row.sku };
      return {
        ...toRelated(unit, stockLocationId),
        packSku: row.sku,
        packId: row.id,
        VariantToPackages: [inside],
      };
    });
  }
  return row.product.variantToComposites.flatMap(({ productVariant: part, rate }) =>
    part ? { ...toRelated(part, stockLocationId), VariantToComposites: [{ rate }] } : [],
  );
}
