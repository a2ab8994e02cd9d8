import { VariantType } from '../../core/app-constants';
import { parseJson } from '../../core/storage/parse-json';
import type { CatalogProduct, ProductVariant, VariantOption } from '../../products/variant-types';

/** What a product's variants differ in, and the values to choose from. */
export interface OptionRow {
  readonly name: string;
  readonly values: readonly string[];
}

/** A variant with its value for each option, in the order of the options; undefined where it has none. */
export interface ListedVariant {
  readonly variant: ProductVariant;
  readonly values: readonly (string | undefined)[];
}

/** As stored: some records write numbers, and some name the option without its id. */
interface StoredAttribute {
  readonly optionId?: number;
  readonly option?: string;
  readonly value: string | number;
}

export function optionRows({ VariantOptions: options = [] }: CatalogProduct): OptionRow[] {
  return options.map(({ option, values }) => ({
    name: option,
    values: (typeof values === 'string' ? (parseJson<readonly string[]>(values) ?? []) : values).map(String),
  }));
}

/** The variants that can be told by their options. */
export function listVariants({
  VariantOptions: options = [],
  ProductVariants: variants,
}: CatalogProduct): ListedVariant[] {
  return variants.flatMap((variant) => {
    const attributes = parseJson<readonly StoredAttribute[]>(variant.variantAttributes || null) ?? [];
    const byPlace = new Map(attributes.map((attribute) => [placeOf(attribute, options), attribute.value]));
    if (variant.type !== VariantType.Child || byPlace.size === 0 || byPlace.has(-1)) return [];
    return { variant, values: options.map((_, place) => byPlace.get(place)?.toString()) };
  });
}

/** Waist 32 with length 34 isn't length 32 with waist 34: each value counts for its own option only. */
export function findVariant(
  listed: readonly ListedVariant[],
  chosen: readonly (string | undefined)[],
): ProductVariant | undefined {
  return listed.find(({ values }) =>
    values.every((value, place) => value === undefined || value === chosen[place]),
  )?.variant;
}

function placeOf({ optionId, option }: StoredAttribute, options: readonly VariantOption[]): number {
  const byId = options.findIndex(({ id }) => id === optionId);
  return byId >= 0 ? byId : options.findIndex((candidate) => candidate.option === option);
}
