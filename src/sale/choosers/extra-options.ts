import type { SellingPoint } from '../../products/stock/stock-availability';
import type { Extra, ExtraLocation, ProductVariant } from '../../products/variant-types';
import type { ExtraEntry } from '../cart/cart-line';

type Offer = Omit<ExtraLocation, 'extraId' | 'Extra'>;

/**
 * Returns the extras that the cashier can add to a variant at the register's location, such as cheese on a burger. Each
 * extra has the quantity 0, because the cashier hasn't chosen any yet.
 */
export function extraOptions(variant: ProductVariant, { stockLocationId }: SellingPoint): ExtraEntry[] {
  const isHere = (offer: Offer) =>
    offer.stockLocationId === stockLocationId && offer.productVariantId === variant.id;

  // The back end sends extras in two formats. A variant that was loaded with its product has `Extras`, which lists the
  // locations of each extra. A search result has `VariantExtraLocations` instead, with one entry for each extra and
  // location.
  if (variant.Extras?.length) {
    return variant.Extras.flatMap((extra) => {
      const offer = extra.VariantExtraLocations.find(isHere);
      return offer ? toOption(extra, offer) : [];
    });
  }
  return (variant.VariantExtraLocations ?? [])
    .filter(isHere)
    .flatMap(({ Extra: extra, ...offer }) => (extra ? toOption(extra, offer) : []));
}

function toOption(extra: Extra, offer: Offer): ExtraEntry {
  const { id, name } = extra;
  return { id, name, price: offer.price, quantity: 0, extra: { ...extra, VariantExtraLocations: [offer] } };
}
