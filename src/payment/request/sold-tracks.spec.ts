/*
 * Checks which batches `soldTracks` picks for a cart line when one batch has a negative quantity.
 */
import { expect, it } from 'vitest';
import { SellType, TrackType } from '../../core/app-constants';
import { HERE, stockRow } from '../../products/variant-data.testing';
import { rules, sellItem } from '../../sale/cart/cart-data.testing';
import { changeCart } from '../../sale/cart/change-cart';
import { emptyCart } from '../../sale/cart/sale-cart';
import { soldTracks } from './sold-tracks';

it('when the app chooses the batches for a sold product, it ignores batches with negative stock', () => {
  // With 3 units to sell, the batch with -5 is filtered out and the batch with 4 covers them all.
  // The batch with 10 is therefore not touched and must not appear in the result.
  const tracks = [-5, 4, 10].map((quantity) => ({ trackNo: `Stock ${quantity}`, quantity }));
  const yoghurt = sellItem(
    1,
    10,
    { quantity: 3 },
    { trackType: TrackType.BATCH, ProductVariantToStockLocations: [stockRow({ VariantToTracks: tracks })] },
  );
  const { lines } = changeCart(emptyCart(SellType.Retail), { type: 'add', item: yoghurt }, rules).cart;
  expect([...soldTracks(lines, { stockLocationId: HERE }).values()]).toEqual([
    [{ trackNo: 'Stock 4', quantity: 3 }],
  ]);
});
