/*
 * Checks that `extraOptions` gives the same result for both formats in which a variant can carry
 * its extras.
 */
import { expect, it } from 'vitest';
import { ELSEWHERE, HERE, productVariant } from '../../products/variant-data.testing';
import { extraOptions } from './extra-options';

it('offers only the extras that are available for the chosen variant at the cashier’s location', () => {
  // The price depends on the location, so the expected price `HERE` (1 × `HERE`) proves that the
  // offer of the right location was used.
  const offer = (extraId: number, stockLocationId: number, productVariantId = 1) => ({
    extraId,
    productVariantId,
    stockLocationId,
    price: extraId * stockLocationId,
    Extra: { id: extraId, name: `Extra ${extraId}` },
  });
  // Only the second offer fits: extra 2 is sold elsewhere, and extra 3 belongs to variant 2.
  const offers = [offer(1, ELSEWHERE), offer(1, HERE), offer(2, ELSEWHERE), offer(3, HERE, 2)];
  const searched = productVariant(1, { VariantExtraLocations: offers });
  const listed = productVariant(1, {
    Extras: [1, 2, 3].map((id) => ({
      id,
      name: `Extra ${id}`,
      VariantExtraLocations: offers.filter(({ extraId }) => extraId === id),
    })),
  });

  for (const variant of [searched, listed]) {
    expect(extraOptions(variant, { stockLocationId: HERE })).toMatchObject([
      {
        id: 1,
        name: 'Extra 1',
        price: HERE,
        quantity: 0,
        extra: { VariantExtraLocations: [{ price: HERE }] },
      },
    ]);
  }
});
