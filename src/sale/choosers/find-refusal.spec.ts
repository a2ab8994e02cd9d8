/*
 * Checks `findRefusal` with packs that draw on the stock of a single unit, once with an empty cart
 * and once with a pack already in it.
 */
import { expect, it } from 'vitest';
import { PosSettingKey, SellType, SETTING_VALUE_OFF, VariantType } from '../../core/app-constants';
import { ProductType } from '../../core/app-enums';
import { productVariant, stockRow } from '../../products/variant-data.testing';
import { addItem } from '../cart/adding/add-item';
import { mapProductToCartItem } from '../cart/adding/to-sell-item';
import { rules } from '../cart/cart-data.testing';
import { findRefusal } from './find-refusal';
import { listPacks } from './list-packs';

// The stock of 25 units holds four packs of 6 (24 units) but not five (30 units).
it('the stock check for packs also counts the packs that are already in the cart', () => {
  const unit = productVariant(1, {
    ProductVariantToStockLocations: [stockRow({ quantity: 25 })],
    VariantToPackages: [{ packageVariantId: 2, productVariantId: 1, rate: 6 }],
  });
  const box = productVariant(2, { name: 'Box', type: VariantType.Package });
  const product = { id: 4, name: 'Cola', type: ProductType.SIMPLE, ProductVariants: [unit, box] };
  const strict = {
    ...rules,
    posSettings: [{ settingName: PosSettingKey.SellOnQuantityLtZero, settingValue: SETTING_VALUE_OFF }],
  };
  const [one] = listPacks(unit, product);
  if (!one) throw new Error('The test product has no pack.');

  // Puts one pack, or 6 units, into the cart. `addItem` returns either the new lines or a refusal,
  // so the check for `reason` below also narrows the type.
  const added = addItem(
    { lines: [], priceMode: SellType.Retail },
    mapProductToCartItem(product, box, strict.register, one),
    strict,
  );
  if ('reason' in added) throw new Error(added.reason);
  const reasonFor = (quantity: number, lines = added) =>
    findRefusal(product, [{ ...one, quantity }], { lines, priceMode: SellType.Retail }, strict)?.reason;
  // With the pack in the cart, three more make 24 units and pass, while four more make 30 and are
  // refused.
  expect([reasonFor(4, []), reasonFor(5, []), reasonFor(3), reasonFor(4)]).toEqual([
    undefined,
    'moreThanAvailable',
    undefined,
    'moreThanAvailable',
  ]);
});
