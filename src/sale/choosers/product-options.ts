import { VariantType } from '../../core/app-constants';
import { parseJson } from '../../core/storage/parse-json';
import type { CatalogProduct, ProductVariant, VariantOption } from '../../products/variant-types';

/** An option of a product, such as size, with the values that the cashier can choose from. */
export interface OptionRow {
  readonly name: string;
  readonly values: readonly string[];
}

/**
 * A variant with its option values, such as "M" and "White" for the options "Size" and "Colour". The values are in the
 * same order as the product's options. A value is `undefined` if the variant has none for that option.
 */
export interface ListedVariant {
  readonly variant: ProductVariant;
  readonly values: readonly (string | undefined)[];
}

/**
 * The value that a variant has for one option, such as "Red" for "Colour". `optionId` identifies the option. Some
 * variants have only the option's name, in `option`.
 */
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

/**
 * Returns the variants that the cashier can find by choosing option values, such as "Red" and "M". Leaves out packs,
 * and variants that have no such values.
 */
export function listVariants({
  VariantOptions: options = [],
  ProductVariants: variants,
}: CatalogProduct): ListedVariant[] {
  return variants.flatMap((variant) => {
    const attributes = parseJson<readonly StoredAttribute[]>(variant.variantAttributes || null) ?? [];
    const byOptionIndex = new Map(
      attributes.map((attribute) => [optionIndexOf(attribute, options), attribute.value]),
    );
    if (variant.type !== VariantType.Child || byOptionIndex.size === 0 || byOptionIndex.has(-1)) return [];
    return { variant, values: options.map((_, place) => byOptionIndex.get(place)?.toString()) };
  });
}

/**
 * Finds the variant that has the chosen values. `chosen` must be in the order of the product's options. Otherwise,
 * trousers with waist 32 and length 34 could be mistaken for trousers with waist 34 and length 32.
 */
export function findVariant(
  listed: readonly ListedVariant[],
  chosen: readonly (string | undefined)[],
): ProductVariant | undefined {
  return listed.find(({ values }) =>
    values.every((value, place) => value === undefined || value === chosen[place]),
  )?.variant;
}

function optionIndexOf({ optionId, option }: StoredAttribute, options: readonly VariantOption[]): number {
  const byId = options.findIndex(({ id }) => id === optionId);
  return byId >= 0 ? byId : options.findIndex((candidate) => candidate.option === option);
}
