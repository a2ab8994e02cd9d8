import { round } from '../amounts';
import { hasPicture, pictureUrl } from '../http/pictures';
import type { Tax, Taxation } from '../sign-in/taxes';
import type { CatalogueSeed, Extra, Product, StockRow, Track, Variant } from './catalogue-types';
import { withoutTax } from './prices';

/**
 * A short description of a demo product, from which `buildProducts` creates the product and its variants. The
 * description refers to other products by SKU, because only `buildProducts` assigns the IDs.
 */
export interface ProductSeed {
  readonly name: string;
  readonly type?: Product['type'];
  readonly categoryId?: number;
  readonly variants: readonly VariantSeed[];
  /** Only for sets: the SKU of each product in the set, and the number of units of this product. */
  readonly parts?: readonly (readonly [sku: string, rate: number])[];
}

export interface VariantSeed {
  readonly sku: string;
  readonly price: number;
  readonly cost?: number;
  /**
   * The quantity at each location, in the order of the merchant's locations. `null` means that a location doesn't sell
   * the variant.
   */
  readonly stock: readonly (number | null)[];
  readonly tracks?: readonly (readonly TrackSeed[])[];
  readonly barCode?: string;
  readonly taxId?: number;
  /** Attribute values by option name, such as `{ Size: 'M', Colour: 'White' }`. */
  readonly attributes?: Readonly<Record<string, string>>;
  /** Only for packs: the SKU of the product in the pack, and the number of units in the pack. */
  readonly packOf?: readonly [sku: string, rate: number];
  readonly trackType?: 'serial' | 'batch';
  readonly isSellable?: boolean;
  readonly isWeightedScale?: boolean;
  readonly isCounted?: boolean;
  /** Only for gift cards: the codes, and whether each code has already been sold. */
  readonly eCards?: readonly (readonly [code: string, isSold: boolean])[];
  readonly extras?: readonly ExtraSeed[];
}

export type TrackSeed = Omit<Track, 'id'>;

export interface ExtraSeed {
  readonly name: string;
  /** The price at each location. `null` means that a location doesn't offer the extra. */
  readonly prices: readonly (number | null)[];
  readonly ownSku?: string;
}

export interface SeedSettings {
  readonly taxes: readonly Tax[];
  readonly taxation: Taxation;
  readonly locationIds: readonly number[];
  /** For each location, the factor by which the prices of the demo products are multiplied. */
  readonly priceLevels: readonly number[];
  /** The URL of the back end, which serves the product pictures. */
  readonly address: string;
  readonly firstProductId: number;
  readonly firstVariantId: number;
}

/**
 * Creates products, variants and extras from their short descriptions. No demo product has the same ID as a variant, so
 * that tests notice when code confuses product IDs with variant IDs.
 */
export function buildProducts(
  seeds: readonly ProductSeed[],
  settings: SeedSettings,
): Pick<CatalogueSeed, 'products' | 'variants' | 'extras'> {
  const variantIds = new Map<string, number>();
  for (const { sku } of seeds.flatMap(({ variants }) => variants)) {
    if (variantIds.has(sku)) throw new Error(`The demo products contain SKU ${sku} twice.`);
    variantIds.set(sku, settings.firstVariantId + variantIds.size);
  }
  const idOf = (sku: string): number => {
    const id = variantIds.get(sku);
    if (id === undefined) throw new Error(`The demo products don't contain SKU ${sku}.`);
    return id;
  };
  const pictureOf = ({ name }: ProductSeed) => (hasPicture(name) ? pictureUrl(settings.address, name) : null);
  const extras: Extra[] = [];
  const listedAt = new Date(Date.now() - 60 * 24 * 60 * 60 * 1000).toISOString();

  const products = seeds.map((seed, index): Product => {
    const names = [...new Set(seed.variants.flatMap(({ attributes = {} }) => Object.keys(attributes)))];
    const id = settings.firstProductId + index;
    return {
      id,
      name: seed.name,
      type: seed.type ?? 'simple',
      categoryId: seed.categoryId ?? null,
      options: names.map((option, position) => ({
        id: id * 10 + position,
        option,
        values: [...new Set(seed.variants.flatMap(({ attributes }) => attributes?.[option] ?? []))],
      })),
      parts: (seed.parts ?? []).map(([sku, rate], position) => ({
        id: id * 10 + position,
        variantId: idOf(sku),
        rate,
      })),
      pictureUrl: pictureOf(seed),
      variantIds: seed.variants.map(({ sku }) => idOf(sku)),
    };
  });

  const variants = seeds.flatMap((seed, index) =>
    seed.variants.map((variant) => build(seed, variant, products[index])),
  );
  return { products, variants, extras };

  function build(seed: ProductSeed, variant: VariantSeed, product: Product | undefined): Variant {
    if (!product) throw new Error(`No product was created for "${seed.name}".`);
    const id = idOf(variant.sku);
    const values = Object.entries(variant.attributes ?? {});
    const detail = [
      ...values.map(([, value]) => value),
      ...(variant.packOf ? [`× ${variant.packOf[1]}`] : []),
    ];
    return {
      id,
      productId: product.id,
      name: [seed.name, ...detail].join(' '),
      sku: variant.sku,
      barCode: variant.barCode ?? String(6_280_000_000_000 + id),
      type: seed.type === 'composite' ? 'composite' : variant.packOf ? 'package' : 'child',
      trackType: variant.trackType ?? null,
      isSellable: variant.isSellable ?? true,
      isWeightedScale: variant.isWeightedScale ?? false,
      manageStockLevel: variant.isCounted ?? true,
      attributes: values.map(([option, value]) => ({
        optionId: product.options.find((candidate) => candidate.option === option)?.id ?? 0,
        option,
        value,
      })),
      pictureUrl: pictureOf(seed),
      createdAt: listedAt,
      updatedAt: listedAt,
      stock: settings.locationIds.flatMap((locationId, position) =>
        stockRow(variant, id, locationId, position),
      ),
      ...(variant.packOf && { pack: { id, unitId: idOf(variant.packOf[0]), rate: variant.packOf[1] } }),
      extras: (variant.extras ?? []).flatMap((extra) => offer(extra, variant)),
      eCards: (variant.eCards ?? []).map(([code, isSold], position) => ({
        id: id * 100 + position,
        code,
        isSold,
      })),
    };
  }

  function stockRow(variant: VariantSeed, id: number, locationId: number, position: number): StockRow | [] {
    const quantity = variant.stock[position];
    if (quantity === null || quantity === undefined) return [];
    const price = round(variant.price * (settings.priceLevels[position] ?? 1));
    const net = (amount: number) => withoutTax(amount, settings.taxation, taxRate(variant));
    return {
      locationId,
      quantity,
      initialQuantity: quantity,
      retailPrice: net(price),
      wholesalePrice: net(round(price * 0.8)),
      cost: net(variant.cost ?? round(price * 0.4)),
      taxId: variant.taxId ?? 1,
      tracks: (variant.tracks?.[position] ?? []).map((track, n) => ({
        id: id * 1000 + position * 100 + n,
        ...track,
      })),
    };
  }

  function offer({ name, prices, ownSku }: ExtraSeed, variant: VariantSeed): Variant['extras'] {
    const extraId = extras.length + 1;
    extras.push({ id: extraId, name, rate: 1, variantId: ownSku === undefined ? null : idOf(ownSku) });
    return settings.locationIds.flatMap((locationId, position) => {
      const price = prices[position];
      if (price === null || price === undefined) return [];
      const net = withoutTax(price, settings.taxation, taxRate(variant));
      return { id: extraId * 100 + position, extraId, locationId, price: net };
    });
  }

  function taxRate({ taxId = 1 }: VariantSeed): number {
    return settings.taxes.find(({ id }) => id === taxId)?.rate ?? 0;
  }
}
