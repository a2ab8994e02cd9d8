/*
 * Tests the search in the products stored on the device. Rows go straight into the local database
 * instead of through a sync, and each test starts with an empty variant table and a new store, so
 * no search texts are left over from an earlier test. The tests cover the search inside texts, the
 * search by the beginning of a field and the lookup of whole codes.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { offlineVariant } from '../../../products/variant-data.testing';
import { findByPrefix } from '../../database/find-by-prefix';
import { foldText } from '../../database/fold-text';
import { LocalDatabase } from '../../database/local-database';
import { ProductVariantStoreService } from './product-variant-store-service';

let store: ProductVariantStoreService;
let database: LocalDatabase;

beforeEach(async () => {
  store = new ProductVariantStoreService();
  localStorage.setItem('userSchema', '"variants"');
  database = await LocalDatabase.getDB();
  await database.offlineProductVariants.clear();
});

/**
 * The product gets the variant's name unless another one is passed, so a test can make the two
 * differ.
 */
const named = (id: number, name: string, product = name) => {
  const variant = offlineVariant(id, { name });
  return { ...variant, product: { ...variant.product, name: product } };
};

describe('finds products on the device without asking the back end', () => {
  it('a search finds text in the middle of product names, except in shops with over 1000 variants, to stay fast', async () => {
    const juices = [named(9001, 'Grape juice'), named(9002, 'APPLE'), named(9003, 'Jam', 'apricot jam')];
    // 997 variants and the three juices make exactly 1000, the most with which the search still
    // looks inside the texts.
    const others = Array.from({ length: 997 }, (_, index) => offlineVariant(index + 1));
    await database.offlineProductVariants.bulkPut([...juices, ...others]);
    const found = async () => (await store.search('ap')).map(({ id }) => id);

    expect(await found()).toEqual([9001, 9002, 9003]);
    // Variant 1001 makes the search use the indexes, so "Grape juice" is no longer found. "Jam"
    // still is, because its product name begins with the text.
    await database.offlineProductVariants.put(offlineVariant(1000));
    expect(await found()).toEqual([9002, 9003]);
    expect(await store.search('')).toHaveLength(40);
  });

  it('after the first product search, later searches don’t read the database again until the next sync', async () => {
    // `VariantTexts` only compares this value with the one it saw last, so any different text
    // counts as a new sync.
    const synced = (updatedAt: string) => database.config.put({ key: 'ProductApiConfig', value: updatedAt });
    const found = async (text: string) => (await store.search(text)).map(({ id }) => id);
    await database.offlineProductVariants.bulkPut([named(1, 'قهوة أرابيكا ٢٥٠'), named(2, 'شاي')]);
    await synced('first');
    expect(await found('قهوه ارابيكا 250')).toEqual([1]);

    const read = vi.spyOn(database.offlineProductVariants, 'toArray');
    // The value in `config` stays the same, so the remembered texts still contain variant 2. It
    // isn't found because `findByVariantIds` drops IDs that have no row.
    await database.offlineProductVariants.delete(2);
    expect([await found('ق'), await found('شا')]).toEqual([[1], []]);
    expect(read).not.toHaveBeenCalled();

    await database.offlineProductVariants.put(named(3, 'قرفة'));
    await synced('second');
    expect(await found('ق')).toEqual([1, 3]);
    // `beforeEach` empties only the variants, so this value would otherwise remain for the next
    // test.
    await database.config.clear();
  });

  it('a search for the beginning of a name ignores case and different spellings of Arabic letters', async () => {
    const letters = ['', 'a', 'A', 'b', 'ß', 'ا', 'أ', 'ة', '٢', '2'];
    const names = letters.flatMap((first) =>
      letters.flatMap((second) => letters.map((third) => first + second + third)),
    );
    await database.offlineProductVariants.bulkPut(names.map((name, id) => named(id, name)));
    for (const text of ['a', 'AB', 'bab', 'ßa', 'اb', '2a٢', 'c', 'aba2', 'آه', 'هإ2']) {
      const found = await findByPrefix(database.offlineProductVariants, 'name', text, 1000);
      // Checks the index search against a plain comparison of every name. The limit of 1000 equals
      // the number of names, so it cuts nothing off.
      const expected = names.filter((name) => foldText(name).startsWith(foldText(text))).sort();
      expect(found.map(({ name }) => name)).toEqual(expected);
    }
  });
});

it('a scanned code finds a product only if it matches the whole barcode or SKU', async () => {
  await database.offlineProductVariants.bulkPut([
    offlineVariant(1, { sku: '112', barCode: '900' }),
    offlineVariant(2, { sku: '900' }),
  ]);
  expect((await store.findBySkuOrBarcode('900'))?.id).toBe(1);
  expect((await store.findBySkuOrBarcode('112'))?.id).toBe(1);
  expect((await store.findBySkuOrBarcode('١١٢'))?.id).toBe(1);
  expect(await store.findBySkuOrBarcode('12')).toBeUndefined();
  // Repeated SKUs are read once, and sorting puts "112" before "900", whatever the order of the
  // request.
  expect((await store.findBySkus(['900', '112', '900'])).map(({ id }) => id)).toEqual([1, 2]);
  expect(await store.findById(3)).toBeUndefined();
});
