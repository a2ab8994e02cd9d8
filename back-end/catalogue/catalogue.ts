import { round, sum } from '../amounts';
import { ChangeLog, type ChangeAction } from '../change-log';
import type { Tax } from '../sign-in/taxes';
import type {
  Category,
  CatalogueSeed,
  Extra,
  Layout,
  Product,
  Promotion,
  StockRow,
  Variant,
} from './catalogue-types';
import {
  firstGeneratedId,
  generatedIdOf,
  generatedProduct,
  generatedSearchText,
  generatedVariant,
  searchText,
} from './generated-products';

/**
 * A merchant's products. Tests can add any number of generated products to simulate a large shop. To save memory, a
 * generated product is stored only if it has been changed. Otherwise, it is created again whenever it is needed.
 */
export class Catalogue {
  readonly extras: ReadonlyMap<number, Extra>;
  readonly categories: readonly Category[];
  readonly layouts: readonly Layout[];
  readonly promotions: Map<number, Promotion>;
  readonly variantChanges = new ChangeLog();
  readonly promotionChanges = new ChangeLog();

  private readonly products: Map<number, Product>;
  private readonly variants: Map<number, Variant>;
  private readonly deleted = new Set<number>();
  private generatedCount = 0;
  /** The highest ID that a product or a variant has had so far, apart from the products generated for tests. */
  private lastId: number;
  /**
   * The last variant that `generatedVariant` has created. It is cached, because a single request often reads the same
   * variant several times.
   */
  private lastGenerated?: Variant;

  constructor(
    seed: CatalogueSeed,
    readonly taxes: readonly Tax[],
    /** The IDs of the locations that sell the products generated for tests. */
    private readonly locationIds: readonly number[],
  ) {
    this.products = byId(seed.products);
    this.variants = byId(seed.variants);
    this.lastId = Math.max(...this.products.keys(), ...this.variants.keys());
    this.extras = byId(seed.extras);
    this.promotions = byId(seed.promotions);
    this.categories = seed.categories;
    this.layouts = seed.layouts;
  }

  variant(id: number): Variant | undefined {
    const known = this.variants.get(id);
    if (known || !this.isGenerated(id)) return known;
    if (this.lastGenerated?.id !== id) this.lastGenerated = generatedVariant(id, this.locationIds);
    return this.lastGenerated;
  }

  product(id: number): Product | undefined {
    return this.products.get(id) ?? (this.isGenerated(id) ? generatedProduct(id) : undefined);
  }

  variantsOf(product: Product): readonly Variant[] {
    return product.variantIds.flatMap((id) => this.variant(id) ?? []);
  }

  packsOf({ id, productId }: Variant): readonly Variant[] {
    const product = this.product(productId);
    return product ? this.variantsOf(product).filter(({ pack }) => pack?.unitId === id) : [];
  }

  taxOf({ taxId }: StockRow): Tax {
    const tax = this.taxes.find(({ id }) => id === taxId);
    if (!tax) throw new Error(`Tax ${taxId} does not exist.`);
    return tax;
  }

  /**
   * Returns how many units of a variant a location has in stock. Packs and sets have no stock of their own: if there
   * are 25 single cans, the quantity of a pack of six is 4.
   */
  quantityAt(variant: Variant, locationId: number): number {
    const row = variant.stock.find((candidate) => candidate.locationId === locationId);
    if (!row) return 0;
    if (variant.pack) return this.wholeUnits(variant.pack.unitId, variant.pack.rate, locationId);
    if (variant.type === 'composite') {
      const parts = this.product(variant.productId)?.parts ?? [];
      // `parts` are the products in a set. Ignore products whose stock isn't counted, because they never run out. A
      // deleted product stays in `parts` with a stock of 0, so that the set can't be sold.
      const counted = parts.filter((part) => this.variant(part.variantId)?.manageStockLevel !== false);
      const makeable = counted.map((part) => this.wholeUnits(part.variantId, part.rate, locationId));
      return makeable.length === 0 ? 0 : Math.min(...makeable);
    }
    if (variant.eCards.length > 0) return variant.eCards.filter(({ isSold }) => !isSold).length;
    return variant.trackType ? sum(row.tracks.map((track) => track.quantity)) : row.quantity;
  }

  /**
   * Returns up to `limit` variants whose IDs are higher than `id`, in ascending order. To read the catalogue page by
   * page, pass the last ID of the previous page as `id`.
   */
  variantsAfter(id: number, limit: number): readonly Variant[] {
    const seeded = [...this.variants.keys()].filter((known) => known > id && known < firstGeneratedId);
    const ids = seeded.sort((a, b) => a - b).slice(0, limit);
    const end = firstGeneratedId + this.generatedCount;
    for (let next = Math.max(id + 1, firstGeneratedId); ids.length < limit && next < end; next += 1) {
      if (!this.deleted.has(next)) ids.push(next);
    }
    return ids.flatMap((known) => this.variant(known) ?? []);
  }

  withSku(sku: string | undefined): readonly number[] {
    return this.withCode(sku, (variant) => variant.sku);
  }

  withBarCode(barCode: string): readonly number[] {
    return this.withCode(barCode, (variant) => variant.barCode);
  }

  /**
   * Returns the IDs of all variants whose SKU, barcode or name contains `text`. The search isn't case-sensitive.
   * Variants whose SKU is exactly `text` come first, then variants whose barcode is exactly `text`.
   */
  containing(text: string): readonly number[] {
    const wanted = text.toLowerCase();
    const [bySku, byBarCode, others]: [number[], number[], number[]] = [[], [], []];
    const look = (id: number, searched: string) => {
      if (!searched.includes(wanted)) return;
      const [sku, barCode] = searched.split('\n', 2);
      (sku === wanted ? bySku : barCode === wanted ? byBarCode : others).push(id);
    };
    for (const variant of this.variants.values()) {
      const productName = this.products.get(variant.productId)?.name ?? '';
      look(variant.id, searchText({ ...variant, name: `${variant.name}\n${productName}` }));
    }
    const end = firstGeneratedId + this.generatedCount;
    for (let id = firstGeneratedId; id < end; id += 1) {
      if (!this.variants.has(id) && !this.deleted.has(id)) look(id, generatedSearchText(id));
    }
    return [...bySku, ...byBarCode, ...others];
  }

  /**
   * Adds or removes generated test products until the catalogue has `variantCount` variants. All other products stay.
   * Returns the new number of variants.
   */
  resize(variantCount: number): number {
    const seeded = [...this.variants.keys()].filter((id) => id < firstGeneratedId).length;
    this.generatedCount = Math.max(0, variantCount - seeded);
    return seeded + this.generatedCount;
  }

  add(product: Product, variants: readonly Variant[]): void {
    this.products.set(product.id, product);
    for (const variant of variants) {
      this.variants.set(variant.id, variant);
      this.variantChanges.record(variant.id, 'Created');
    }
  }

  /** Returns an unused ID for a new product or variant. IDs of deleted products aren't used again. */
  nextId(): number {
    return ++this.lastId;
  }

  /**
   * Changes a variant and adds the change to the change log, so that devices load the variant again. Packs and sets
   * whose stock depends on this variant are added to the log, too.
   */
  change(id: number, edit: (variant: Variant) => void): void {
    const variant = this.variant(id);
    if (!variant) return;
    this.variants.set(id, variant);
    edit(variant);
    for (const changed of [variant, ...this.variantsContaining(variant)]) this.touch(changed, 'Updated');
  }

  /** Deletes a variant. If this was the product's last variant, deletes the product, too. */
  delete(id: number): void {
    const variant = this.variant(id);
    if (!variant) return;
    const holders = this.variantsContaining(variant);
    this.variants.delete(id);
    this.deleted.add(id);
    const product = this.products.get(variant.productId);
    if (product && this.variantsOf(product).length === 0) this.products.delete(product.id);
    this.touch(variant, 'Deleted');
    for (const holder of holders) this.touch(holder, 'Updated');
  }

  /**
   * Returns all packs and composite products whose stock depends on a variant. This includes composite products that
   * contain a pack of the variant.
   */
  private variantsContaining(variant: Variant): readonly Variant[] {
    const contains = ({ parts }: Product) => parts.some(({ variantId }) => variantId === variant.id);
    const composites = [...this.products.values()].filter(contains);
    const direct = [
      ...this.packsOf(variant),
      ...composites.flatMap((composite) => this.variantsOf(composite)),
    ];
    return [...direct, ...direct.flatMap((holder) => this.variantsContaining(holder))];
  }

  private touch(variant: Variant, action: ChangeAction): void {
    variant.updatedAt = new Date().toISOString();
    this.variantChanges.record(variant.id, action);
  }

  private withCode(code: string | undefined, codeOf: (variant: Variant) => string | null): readonly number[] {
    if (!code) return [];
    const known = [...this.variants.values()].filter((variant) => codeOf(variant) === code);
    const id = generatedIdOf(code);
    const generated = id === undefined || this.variants.has(id) ? undefined : this.variant(id);
    return [...known, ...(generated && codeOf(generated) === code ? [generated] : [])].map(({ id }) => id);
  }

  private wholeUnits(variantId: number, rate: number, locationId: number): number {
    const part = this.variant(variantId);
    // Round before taking the floor: 0.3 / 0.1 gives 2.9999999999999996, but the result has to be 3.
    return part ? Math.floor(round(this.quantityAt(part, locationId) / rate, 6)) : 0;
  }

  private isGenerated(id: number): boolean {
    return id >= firstGeneratedId && id < firstGeneratedId + this.generatedCount && !this.deleted.has(id);
  }
}

function byId<T extends { readonly id: number }>(records: readonly T[]): Map<number, T> {
  return new Map(records.map((record) => [record.id, record]));
}
