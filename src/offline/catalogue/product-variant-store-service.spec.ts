/*
 * Tests searches and exact look-ups against a real table on the device. The number of stored rows
 * decides how a search works, so the table is emptied before each test. One test compares the
 * index search with a plain filter over many spellings, which serves as the reference for both
 * matches and order.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { findByBeginning } from '../database/find-by-beginning';
import { LocalDatabase } from '../database/local-database';
import { ProductVariantStoreService } from './product-variant-store-service';
import { offlineVariant } from './variant-test-data';

const store = new ProductVariantStoreService();
let database: LocalDatabase;

beforeEach(async () => {
  localStorage.setItem('userSchema', '"variants"');
  database = await LocalDatabase.getDB();
  await database.offlineProductVariants.clear();
});

/**
 * The product takes the variant's name unless another is given, so a test can make a row match by
 * its product name alone.
 */
const named = (id: number, name: string, product = name) => {
  const variant = offlineVariant(id, { name });
  return { ...variant, product: { ...variant.product, name: product } };
};

describe('searching products on the device', () => {
  it('looks inside words up to 1000 variants, above that at the beginning', async () => {
    const juices = [named(9001, 'Grape juice'), named(9002, 'APPLE'), named(9003, 'Jam', 'apricot jam')];
    // With the three juices this makes exactly 1000 rows, the highest count at which a search
    // still looks inside words.
    const others = Array.from({ length: 997 }, (_, index) => offlineVariant(index + 1));
    await database.offlineProductVariants.bulkPut([...juices, ...others]);
    const found = async () => (await store.search('ap')).map(({ id }) => id);

    expect(await found()).toEqual([9001, 9002, 9003]);
    // Row 1001 switches the search to the indexes. "Grape juice" only contains "ap" and drops out,
    // "APPLE" begins with it in capitals, and 9003 is found through "apricot jam".
    await database.offlineProductVariants.put(offlineVariant(1000));
    expect(await found()).toEqual([9002, 9003]);
    // The table holds 1001 rows, but the result is cut at MOST_VARIANTS_FOUND.
    expect(await store.search('')).toHaveLength(40);
  });

  it('finds every spelling in the index, and nothing else', async () => {
    const letters = ['', 'a', 'A', 'b', 'B', 'ß', 'ع', '1', '٢'];
    const names = letters.flatMap((first) =>
      letters.flatMap((second) => letters.map((third) => first + second + third)),
    );
    // Nine choices in three places give 729 rows. Some names occur more than once, and each keeps
    // its own row because the ID is the position in the list.
    await database.offlineProductVariants.bulkPut(names.map((name, id) => named(id, name)));
    for (const text of ['a', 'AB', 'bab', 'ßa', 'عb', '1a٢', 'c', 'aba1']) {
      // The limit of 1000 is above the 729 rows, so no match is cut off.
      const found = await findByBeginning(database.offlineProductVariants, 'name', text, 1000);
      // The plain sort puts capitals before small letters, as in "AB", "Ab", "aB", "ab". The
      // search has to return the same order.
      const expected = names.filter((name) => name.toLowerCase().startsWith(text.toLowerCase())).sort();
      expect(found.map(({ name }) => name)).toEqual(expected);
    }
  });
});

it('looks up exactly what was asked for, and a barcode before a SKU', async () => {
  await database.offlineProductVariants.bulkPut([
    offlineVariant(1, { sku: '112', barCode: '900' }),
    offlineVariant(2, { sku: '900' }),
  ]);
  expect((await store.findBySkuOrBarcode('900'))?.id).toBe(1);
  expect((await store.findBySkuOrBarcode('112'))?.id).toBe(1);
  // "12" is part of the SKU "112", but a look-up by code needs the whole code.
  expect(await store.findBySkuOrBarcode('12')).toBeUndefined();
  // The repeated SKU is looked up once, and the rows come in the order of the sorted SKUs: "112"
  // is variant 1 and "900" is variant 2. The barcode "900" of variant 1 plays no part here.
  expect((await store.findBySkus(['900', '112', '900'])).map(({ id }) => id)).toEqual([1, 2]);
  expect(await store.findById(3)).toBeUndefined();
});
