import type { Product, Variant } from './catalogue-types';

/**
 * The ID of the first generated product. Tests can add such products to the catalogue, and their IDs count up from
 * here. Each has a single variant with the same ID.
 */
export const firstGeneratedId = 1_000_000;

const firstBarCode = 6_290_000_000_000;
const groceries = 5;
const adjectives = [
  'Fresh',
  'Golden',
  'Organic',
  'Family',
  'Classic',
  'Light',
  'Royal',
  'طازج',
  'ذهبي',
  'فاخر',
];
const things = [
  'rice',
  'dates',
  'juice',
  'biscuits',
  'flour',
  'lentils',
  'honey',
  'soap',
  'تمر',
  'عصير',
  'أرز',
];
const listedAt = new Date(Date.now() - 30 * 24 * 60 * 60 * 1000).toISOString();

export function generatedTexts(id: number): { name: string; sku: string; barCode: string } {
  const n = id - firstGeneratedId;
  const adjective = adjectives[n % adjectives.length] ?? '';
  const thing = things[Math.floor(n / adjectives.length) % things.length] ?? '';
  return { name: `${adjective} ${thing} ${n + 1}`, sku: `G${n + 1}`, barCode: String(firstBarCode + n) };
}

const searched: string[] = [];

/**
 * Returns the SKU, barcode and name of a generated product as one string for the search. The string is cached, because
 * every search goes through all products.
 */
export function generatedSearchText(id: number): string {
  return (searched[id - firstGeneratedId] ??= searchText(generatedTexts(id)));
}

/**
 * Joins a product's SKU, barcode and name for the search. The SKU and the barcode each have a line of their own, so
 * that the search can recognise an exact match.
 */
export function searchText(texts: { name: string; sku: string; barCode: string | null }): string {
  return `${texts.sku}\n${texts.barCode ?? ''}\n${texts.name}`.toLowerCase();
}

/**
 * Calculates the ID of a generated product from its SKU, such as "G12", or from its barcode. Returns `undefined` if
 * `code` has another format. Doesn't check whether the catalogue contains the product.
 */
export function generatedIdOf(code: string): number | undefined {
  const n = code.startsWith('G') ? Number(code.slice(1)) - 1 : Number(code) - firstBarCode;
  const id = firstGeneratedId + n;
  if (!Number.isInteger(n) || n < 0) return undefined;
  const { sku, barCode } = generatedTexts(id);
  return code === sku || code === barCode ? id : undefined;
}

export function generatedProduct(id: number): Product {
  return {
    id,
    name: generatedTexts(id).name,
    type: 'simple',
    categoryId: groceries,
    options: [],
    parts: [],
    pictureUrl: null,
    variantIds: [id],
  };
}

export function generatedVariant(id: number, locationIds: readonly number[]): Variant {
  const price = 1 + (id % 97);
  return {
    id,
    productId: id,
    ...generatedTexts(id),
    type: 'child',
    trackType: null,
    isSellable: true,
    isWeightedScale: false,
    manageStockLevel: true,
    attributes: [],
    pictureUrl: null,
    createdAt: listedAt,
    updatedAt: listedAt,
    stock: locationIds.map((locationId) => ({
      locationId,
      quantity: 100,
      initialQuantity: 100,
      retailPrice: price,
      wholesalePrice: price * 0.8,
      cost: price * 0.4,
      taxId: 1,
      tracks: [],
    })),
    extras: [],
    eCards: [],
  };
}
