import type { Extra, ExtraLocation, ProductVariant } from '../../products/variant-types';
import type { ExtraEntry } from '../cart/cart-line';
import type { SellingPoint } from '../../products/stock/stock-availability';

type Offer = Omit<ExtraLocation, 'extraId' | 'Extra'>;

/** The extras that a variant is offered with where the register sells; none is chosen yet. */
export function extraOptions(variant: ProductVariant, { stockLocationId }: SellingPoint): ExtraEntry[] {
  const isHere = (offer: Offer) =>
    offer.stockLocationId === stockLocationId && offer.productVariantId === variant.id;

  // A product's variants list each extra with its locations, a variant that was searched only the latter.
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
