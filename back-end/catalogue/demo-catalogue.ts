/*
 * Builds ready-made catalogues: a large one for several locations and a small one for a single
 * location. Products are first written down as seeds, in which packs, composites and extras refer
 * to other products by SKU. `buildProducts` turns the seeds into products and variants with IDs,
 * and the layouts and promotions are made after that because they refer to those IDs. The seed
 * list is evaluated once, when the module loads, so the constants it uses must stand above it. The
 * helper functions may stand below it, because function declarations are hoisted.
 */
import { startOfDay, startOfMonth } from '../calendar';
import { listLayoutId, tileLayoutId } from '../registers/demo-registers';
import type { Tax } from '../sign-in/taxes';
import type { StockLocation } from '../state';
import { Catalogue } from './catalogue';
import type { Category, Layout, Product, Promotion, Tile } from './catalogue-types';
import { categoryPath } from './category-path';
import { buildProducts, type ProductSeed, type TrackSeed, type VariantSeed } from './seed-builder';

/**
 * These numbers also determine the tile IDs: `layouts` adds 500 to each, so they must stay unique
 * and above 0, which belongs to the favourites tile.
 */
export const categoryIds = {
  drinks: 1,
  hotDrinks: 2,
  coffee: 3,
  icedDrinks: 4,
  groceries: 5,
  bakery: 6,
  food: 7,
  clothes: 8,
  electronics: 9,
  gifts: 10,
  home: 11,
  phones: 12,
} as const;

/**
 * Parents are linked by ID, and `categoryPath` follows the links upwards: for Coffee it returns 3,
 * 2, 1. A loop in these links would make that recursion endless, so each chain has to end with
 * `parentId: null`.
 */
const categories: readonly Category[] = [
  { id: categoryIds.drinks, name: 'Drinks', parentId: null },
  { id: categoryIds.hotDrinks, name: 'Hot drinks', parentId: categoryIds.drinks },
  { id: categoryIds.coffee, name: 'Coffee', parentId: categoryIds.hotDrinks },
  { id: categoryIds.icedDrinks, name: 'Iced drinks', parentId: categoryIds.drinks },
  { id: categoryIds.groceries, name: 'Groceries', parentId: null },
  { id: categoryIds.bakery, name: 'Bakery', parentId: null },
  { id: categoryIds.food, name: 'Food', parentId: null },
  { id: categoryIds.clothes, name: 'Clothes', parentId: null },
  { id: categoryIds.electronics, name: 'Electronics', parentId: null },
  { id: categoryIds.gifts, name: 'Gifts', parentId: null },
  { id: categoryIds.home, name: 'Home', parentId: null },
  { id: categoryIds.phones, name: 'Phones', parentId: categoryIds.electronics },
];

/**
 * Short names for the seeds below. They must be declared before `productSeeds`, whose calls read
 * them while the module is still loading.
 */
const { coffee, hotDrinks, drinks, groceries, bakery, food, clothes, electronics, gifts, home, phones } =
  categoryIds;

/** The demo products. Prices include tax; `stock` lists the quantities at the locations "Riyadh Main" and "Olaya". */
const productSeeds: readonly ProductSeed[] = [
  simple('Coffee beans', coffee, { sku: '1001', price: 34.5, stock: [120, 40] }),
  simple('Filter papers', coffee, { sku: '100', price: 9.99, stock: [80, 80] }),
  simple('Pencil', home, { sku: '12', price: 0.5, stock: [300, 300] }),
  simple('Eraser', home, { sku: '112', price: 2, stock: [300, 300] }),
  simple('Tea & honey', hotDrinks, { sku: 'A&B/1 x', price: 18, stock: [30, 30] }),
  simple('Gift wrapping', gifts, { sku: '2001', price: 5, stock: [0, 0], isCounted: false }),
  simple('Umbrella', home, { sku: '2002', price: 40, stock: [0, 0] }),
  simple('Lamp', electronics, { sku: '2003', price: 40, stock: [1, 1] }),
  simple('Fan', electronics, { sku: '2004', price: 40, stock: [2, 2] }),
  simple('Rug', home, { sku: '2005', price: 40, stock: [-3, -3] }),
  simple('Display model', electronics, { sku: '2006', price: 300, stock: [1, 0], isSellable: false }),
  simple('Clearance mug', home, { sku: '2007', price: 10, cost: 14, stock: [50, 50] }),
  simple('Beach towel', home, { sku: '2008', price: 45, stock: [null, 20] }),
  simple('Wall clock, walnut and brass, 40 cm wide', home, { sku: '2009', price: 60, stock: [10, 10] }),
  simple('Espresso machine', electronics, { sku: '2010', price: 3000, stock: [4, 1] }),
  { name: 'Phone cover', variants: [{ sku: '2011', price: 15, stock: [60, 60] }] },
  simple('Bread', bakery, { sku: '2012', price: 3, stock: [90, 90], taxId: 2 }),
  simple('Energy drink', drinks, { sku: '2013', price: 11.73, stock: [90, 90], taxId: 3 }),
  simple('Mug', gifts, { sku: '2014', price: 20, stock: [50, 50] }),
  simple('Apples, per kg', food, {
    sku: '03001',
    barCode: '03001',
    price: 8.5,
    stock: [60.25, 20],
    isWeightedScale: true,
  }),
  {
    name: 'Cola',
    categoryId: drinks,
    variants: [
      { sku: '4001', price: 2.5, stock: [25, 100] },
      { sku: '4006', price: 13.5, stock: [0, 0], packOf: ['4001', 6] },
      { sku: '4012', price: 25, stock: [0, 0], packOf: ['4001', 12] },
    ],
  },
  {
    name: 'Phone',
    categoryId: phones,
    variants: [
      {
        sku: '5001',
        price: 2299,
        stock: [0, 0],
        trackType: 'serial',
        tracks: [serials('PH-10', 8, 2), serials('PH-20', 4)],
      },
      { sku: '5002', price: 4500, stock: [0, 0], trackType: 'serial', packOf: ['5001', 2] },
    ],
  },
  {
    name: 'Yoghurt',
    categoryId: food,
    variants: [
      {
        sku: '5101',
        price: 4,
        stock: [0, 0],
        trackType: 'batch',
        tracks: [
          [batch('Y-1', 3, -20, 12), batch('Y-2', 2, -15, 5), batch('Y-3', 5, -10, 20)],
          [batch('Y-4', 6, -12, 9), batch('Y-5', 4, -6, 4)],
        ],
      },
      { sku: '5104', price: 15, stock: [0, 0], trackType: 'batch', packOf: ['5101', 4] },
    ],
  },
  simple('Burger', food, {
    sku: '6001',
    price: 25,
    stock: [0, 0],
    isCounted: false,
    extras: [
      { name: 'No onions', prices: [0, 0] },
      { name: 'Cheese', prices: [3, 4] },
      { name: 'Cola', prices: [2.5, 2.5], ownSku: '4001' },
      { name: 'Egg', prices: [2, null] },
    ],
  }),
  {
    name: 'Shirt',
    type: 'variable',
    categoryId: clothes,
    // The shirt isn't available as "L Black", so that tests can choose a combination that doesn't exist. "L Blue"
    // exists, but is out of stock.
    variants: ['S White', 'S Blue', 'S Black', 'M White', 'M Blue', 'M Black', 'L White', 'L Blue'].map(
      (choice, index): VariantSeed => {
        // "S White" becomes the size "S" and the colour "White". The defaults only satisfy the
        // type checker, since each choice in the list has two words.
        const [size = '', colour = ''] = choice.split(' ');
        // Index 7 is the last choice, "L Blue", which gets no stock at either location. The others
        // get 5 at each.
        const quantity = index === 7 ? 0 : 5;
        return {
          sku: String(6101 + index),
          price: 79,
          stock: [quantity, quantity],
          attributes: { Size: size, Colour: colour },
        };
      },
    ),
  },
  {
    name: 'Shoes',
    type: 'variable',
    categoryId: clothes,
    variants: ['41', '42', '43'].flatMap((size, index): VariantSeed[] => [
      { sku: String(6201 + index), price: 199, stock: [6, 6], attributes: { Size: size } },
      {
        sku: String(6211 + index),
        price: 380,
        stock: [0, 0],
        attributes: { Size: size },
        packOf: [String(6201 + index), 2],
      },
    ]),
  },
  {
    name: 'Watch',
    type: 'variable',
    categoryId: gifts,
    variants: ['Silver', 'Gold'].map((colour, index) => ({
      sku: String(6301 + index),
      price: 450,
      stock: [0, 0],
      attributes: { Colour: colour },
      trackType: 'serial',
      tracks: [serials(`W${colour.charAt(0)}-10`, 6), serials(`W${colour.charAt(0)}-20`, 6)],
    })),
  },
  simple('Cake', bakery, { sku: '6401', price: 30, stock: [40, 40] }),
  simple('Pie', bakery, { sku: '6402', price: 20, stock: [40, 40] }),
  simple('Muffin', bakery, { sku: '6403', price: 10, stock: [40, 40] }),
  composite('Gift set', { sku: '7001', price: 90, stock: [0, 0] }, [
    ['2014', 2],
    ['A&B/1 x', 0.5],
  ]),
  composite('Breakfast set', { sku: '7002', price: 55, stock: [0, 0] }, [
    ['2014', 1],
    ['1001', 1],
    ['6403', 2],
  ]),
  composite('Party set', { sku: '7003', price: 40, stock: [0, 0] }, [
    ['4006', 1],
    ['6401', 1],
  ]),
  composite('Phone set', { sku: '7004', price: 2400, stock: [0, 0] }, [
    ['5001', 1],
    ['2011', 1],
  ]),
  eCard('Gift card 50', '8001', 50, [false, true, false, true, false]),
  eCard('Gift card 100', '8002', 100, [true, true]),
  ...groceryList(70),
];

/**
 * Creates the large demo catalogue. The seeds are shared by all calls, but the products, layouts
 * and promotions are worked out again for each call, so the promotion dates are relative to the
 * time of the call.
 */
export function demoCatalogue(
  address: string,
  taxes: readonly Tax[],
  locations: readonly StockLocation[],
): Catalogue {
  // The two ID ranges start far apart, products at 1 and variants at 1001, so a low number in the
  // demo data points to a product and a higher one to a variant.
  const built = buildProducts(productSeeds, {
    taxes,
    taxation: 'Inclusive',
    locationIds: locations.map(({ id }) => id),
    priceLevels: [1, 1.1],
    address,
    firstProductId: 1,
    firstVariantId: 1001,
  });
  // Promotions name their goods by SKU, and this looks up the ID of the built variant. An unknown
  // SKU gives 0 instead of an error, so when a SKU in the seeds changes, the promotions that use
  // it must change too.
  const idOf = (sku: string) => built.variants.find((variant) => variant.sku === sku)?.id ?? 0;
  return new Catalogue(
    { ...built, categories, layouts: layouts(built.products, categories), promotions: promotions(idOf) },
    taxes,
    // Like most demo products, the products generated for tests are sold at the first two locations only.
    locations.slice(0, 2).map(({ id }) => id),
  );
}

/** Creates the catalogue of a small shop: ten groceries with prices that don't include tax. */
export function smallCatalogue(taxes: readonly Tax[], locationId: number): Catalogue {
  // The IDs start at a multiple of the location ID, so that shops with different locations get
  // separate ranges. For location 3, products start at 300 and variants at 3000. The ten groceries
  // fit well within the step of 100 between two shops.
  const built = buildProducts(groceryList(10), {
    taxes,
    taxation: 'Exclusive',
    locationIds: [locationId],
    priceLevels: [1],
    address: '',
    firstProductId: locationId * 100,
    firstVariantId: locationId * 1000,
  });
  // With this single category, `layouts` makes a tile for Groceries with the ID 505, next to a
  // favourites tile that stays empty because no grocery has a favourite's name.
  const ownCategories = [{ id: groceries, name: 'Groceries', parentId: null }];
  return new Catalogue(
    { ...built, categories: ownCategories, layouts: layouts(built.products, ownCategories), promotions: [] },
    taxes,
    [locationId],
  );
}

/**
 * Wraps a single variant as a product and sets no `type`, just like the seeds for Cola and Phone
 * above.
 */
function simple(name: string, categoryId: number, variant: VariantSeed): ProductSeed {
  return { name, categoryId, variants: [variant] };
}

/**
 * Each part is a SKU with the quantity that one set contains: "Gift set" takes 2 of SKU 2014 and
 * half a unit of the tea. The SKUs must belong to other seeds in the list. Sets are always filed
 * under Gifts.
 */
function composite(name: string, variant: VariantSeed, parts: [string, number][]): ProductSeed {
  return { name, type: 'composite', categoryId: gifts, variants: [variant], parts };
}

/**
 * `sold` has one entry for each card code, so its length sets the number of codes. "Gift card 50"
 * gets five, of which the second and the fourth are sold already. The stock quantities stay 0,
 * because cards are counted from their codes.
 */
function eCard(name: string, sku: string, price: number, sold: readonly boolean[]): ProductSeed {
  // The position is part of the code, which keeps the codes of one card distinct: the first two
  // for SKU 8001 are 8001-7919 and 8001-15838.
  const eCards = sold.map((isSold, index) => [`${sku}-${(index + 1) * 7919}`, isSold] as const);
  return { name, type: 'ecard', categoryId: gifts, variants: [{ sku, price, stock: [0, 0], eCards }] };
}

/**
 * Creates `count` groceries from ten names. The names repeat after ten, and the number at the end
 * keeps them unique: index 10 gives the first name again with 11 after it, the SKU 9011 and a
 * price of 11. A count of 70 uses the SKUs 9001 to 9070, which no other seed may take.
 */
function groceryList(count: number): ProductSeed[] {
  const names = ['أرز', 'سكر', 'طحين', 'عدس', 'تمر', 'زيت زيتون', 'شاي', 'حليب', 'عسل', 'ملح'];
  return Array.from({ length: count }, (_, index) => ({
    name: `${names[index % names.length]} ${index + 1}`,
    categoryId: groceries,
    variants: [{ sku: String(9001 + index), price: index + 1, stock: [100, 100] }],
  }));
}

/**
 * Numbers the serials from 01 and marks the last `sold` of them as sold, with a quantity of 0.
 * `serials('PH-10', 8, 2)` gives PH-1001 to PH-1008, of which PH-1007 and PH-1008 are sold.
 */
function serials(prefix: string, count: number, sold = 0): TrackSeed[] {
  return Array.from({ length: count }, (_, index) => ({
    trackNo: `${prefix}${String(index + 1).padStart(2, '0')}`,
    quantity: index < count - sold ? 1 : 0,
    issueDate: null,
    expiryDate: null,
  }));
}

/**
 * Dates are given in days from today, and a negative number lies in the past: batch Y-1 was issued
 * 20 days ago and expires in 12 days. As the seeds are evaluated on loading, "today" is the day on
 * which the process started.
 */
function batch(trackNo: string, quantity: number, issuedInDays: number, expiresInDays: number): TrackSeed {
  const day = (days: number) => startOfDay(days, 'Asia/Riyadh').toISOString();
  return { trackNo, quantity, issueDate: day(issuedInDays), expiryDate: day(expiresInDays) };
}

/**
 * These must match the product names in the seeds exactly. A name without a match is left out
 * silently.
 */
const favourites = ['Coffee beans', 'Cola', 'Burger', 'Shirt', 'Apples, per kg', 'Phone cover', 'Gift set'];

/**
 * Creates two layouts for the sell page: one with tiles, and one with a list. Each category has its own tile, except
 * "Phones". Phones appear on the tile "Electronics", so that tests can check products of a subcategory there.
 */
function layouts(products: readonly Product[], all: readonly Category[]): Layout[] {
  const tiled = all.filter(({ id }) => id !== phones);
  // Finds the nearest category that has a tile. For Phone the path is 12, 9; there is no tile for
  // 12, so 9 (Electronics) is chosen. Coffee beans appear under Coffee only, not under its parents
  // as well. A product without a category has an empty path and gets no category tile.
  const tileOf = ({ categoryId }: Product) =>
    categoryPath(all, categoryId).find((id) => tiled.some((category) => category.id === id));
  // The ID 500 and the sequence number 1 are left for the favourites tile, so the category tiles
  // start at 501 and 2. Top-level tiles omit `parentCategoryId` altogether instead of setting it
  // to null.
  const tiles = tiled.map(({ id, name, parentId }, index): Tile => ({
    id: 500 + id,
    name,
    seq: index + 2,
    categoryId: id,
    ...(parentId === null ? {} : { parentCategoryId: parentId }),
    productIds: products.filter((product) => tileOf(product) === id).map((product) => product.id),
  }));
  // The tile follows the order of the products, not that of `favourites`. It is the only tile with
  // "Phone cover", which has no category.
  const favouriteIds = products.filter(({ name }) => favourites.includes(name)).map(({ id }) => id);
  const first: Tile = { id: 500, name: 'Favourites', seq: 1, productIds: favouriteIds };
  return [
    { id: tileLayoutId, type: 'Customized', hasSearchBox: true, tiles: [first, ...tiles] },
    { id: listLayoutId, type: 'Classic', hasSearchBox: true, tiles: [] },
  ];
}

function promotions(idOf: (sku: string) => number): Promotion[] {
  const timezone = 'Asia/Riyadh';
  const day = (days: number) => startOfDay(days, timezone).toISOString();
  // Defaults for the promotions below. Each entry spreads them first, so that its own fields
  // override them. An empty `locationIds` means that the promotion holds everywhere, and `as
  // const` keeps the literal types that `Promotion` requires.
  const usual = {
    type: 'simple',
    discountType: 'percentage',
    quantity: 1,
    itemType: 'product',
    itemIds: [],
    isAll: 0,
    startDate: day(-40),
    endDate: null,
    locationIds: [],
  } as const;
  // The entries cover the different states of a promotion: most are running, number 7 ended at the
  // start of today, and number 8 starts tomorrow. In conditional ones, `quantity` is what the
  // customer must buy and `y` describes what is then discounted: number 3 asks for 2 bakery items
  // and takes 100 % off 1 more.
  return [
    { ...usual, id: 1, name: '10 % off coffee beans', amount: 10, itemIds: [idOf('1001')] },
    {
      ...usual,
      id: 2,
      name: '5 riyals off electronics',
      discountType: 'fixed',
      amount: 5,
      itemType: 'category',
      itemIds: [electronics],
    },
    {
      ...usual,
      id: 3,
      name: 'Bakery: buy 2, get 1 free',
      type: 'conditional',
      discountType: 'free_product',
      amount: 100,
      quantity: 2,
      itemType: 'category',
      itemIds: [bakery],
      y: { quantity: 1, isAll: 0, itemType: 'category', itemIds: [bakery] },
    },
    {
      ...usual,
      id: 4,
      name: 'Filter papers with a pencil at half price',
      type: 'conditional',
      amount: 50,
      itemIds: [idOf('100')],
      y: { quantity: 1, isAll: 0, itemType: 'product', itemIds: [idOf('12')] },
      endDate: startOfDay(14, timezone, startOfMonth(1, timezone)).toISOString(),
    },
    {
      ...usual,
      id: 5,
      name: 'Buy 10 of anything, get 1 free',
      type: 'conditional',
      discountType: 'free_product',
      amount: 100,
      quantity: 10,
      isAll: 1,
      y: { quantity: 1, isAll: 1, itemType: 'product', itemIds: [] },
    },
    {
      ...usual,
      id: 6,
      name: '20 % off tea in Olaya',
      amount: 20,
      itemIds: [idOf('A&B/1 x')],
      locationIds: [2],
    },
    { ...usual, id: 7, name: '30 % off mugs, ended', amount: 30, itemIds: [idOf('2014')], endDate: day(0) },
    {
      ...usual,
      id: 8,
      name: '30 % off shirts, soon',
      amount: 30,
      itemIds: [idOf('6101')],
      startDate: day(1),
    },
  ];
}
